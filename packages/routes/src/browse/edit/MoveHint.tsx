import { useBrowseInput } from '../useBrowse';
import { usePlaylistEdit } from './useEdit';

/** Says how to go on while a playlist is being moved. */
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
