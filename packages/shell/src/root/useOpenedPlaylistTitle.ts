/*
 * Looks up a playlist's name in the library, giving null while it is unknown.
 */
import { appLibraryDatabase } from '@qelvo/library';
import { useEffect, useState } from 'react';

export function useOpenedPlaylistTitle(playlistId: string | null): string | null {
  const [opened, setOpened] = useState<{ readonly id: string; readonly name: string } | null>(null);
  useEffect(() => {
    if (!playlistId) return;
    let isCurrent = true;
    appLibraryDatabase.playlists.getById(playlistId).then(
      (playlist) => isCurrent && setOpened(playlist && { id: playlistId, name: playlist.name }),
      () => {},
    );
    return () => {
      isCurrent = false;
    };
  }, [playlistId]);
  // The name is stored with its id, so after a change from P to Q, P's name isn't returned for Q.
  return opened?.id === playlistId ? opened.name : null;
}
