/*
 * Draws playlists as cards for a list and for a grid, both from one shared body. The two exported
 * cards differ only in the place of the lock badge: after the title in the list, with the artwork
 * in the grid. In edit mode the check box takes the place of the item count.
 */
import { type Playlist, resolvePictureUrl } from '@qelvo/library';
import { PlaylistPicture } from '@qelvo/shell';
import { memo } from 'react';
import { ArtworkImage } from '../artwork/ArtworkImage';
import { BatchCheck, ProtectedLockBadge } from './marks';

interface PlaylistCardProps {
  readonly playlist: Playlist;
  /**
   * A count of 0 shows no number, and in edit mode the count isn't shown at all.
   */
  readonly itemCount: number;
  readonly editMode: boolean;
  readonly isSelectedForBatch: boolean;
}

export const PlaylistArtwork = ({
  playlist,
}: {
  readonly playlist: Pick<Playlist, 'iconUrl' | 'isSystemIcon' | 'type'>;
}) => (
  <PlaylistPicture icon={playlist} type={playlist.type}>
    <ArtworkImage url={resolvePictureUrl(playlist.iconUrl)} type={playlist.type} />
  </PlaylistPicture>
);

function PlaylistCard(props: PlaylistCardProps & { readonly lockPlace: 'artwork' | 'title' }) {
  const { playlist, itemCount, editMode, isSelectedForBatch, lockPlace } = props;
  // False while editing or for an unprotected playlist, and React then draws nothing in either
  // place.
  const lock = playlist.isProtected && !editMode && <ProtectedLockBadge />;
  return (
    <>
      <span className="app-shell__playlist-mark">
        {editMode ? <BatchCheck isOn={isSelectedForBatch} /> : itemCount > 0 && itemCount}
      </span>
      <span className="app-shell__playlist-art">
        {lockPlace === 'artwork' && lock}
        <PlaylistArtwork playlist={playlist} />
      </span>
      <span className="app-shell__playlist-title">{playlist.name || '-'}</span>
      {lockPlace === 'title' && lock}
    </>
  );
}

export const PlaylistListCard = memo((props: PlaylistCardProps) => (
  <PlaylistCard {...props} lockPlace="title" />
));

export const PlaylistGridCard = memo((props: PlaylistCardProps) => (
  <PlaylistCard {...props} lockPlace="artwork" />
));
