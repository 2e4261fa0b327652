import { useBrowseInput } from '../useBrowse';
import { usePlaylistEdit } from './useEdit';

/** Tells the person how to place the playlist that is being moved. */
export function MoveHint() {
  const t = useBrowseInput((input) => input.t);
  const isMoving = usePlaylistEdit((state) => state.draggingPlaylistId !== null);
  return (
    isMoving && (
      <p className="app-shell__move-hint" role="status">
        {t('tv.browse.playlistSelection.longPress.moveHint')}
      </p>
    )
  );
}
