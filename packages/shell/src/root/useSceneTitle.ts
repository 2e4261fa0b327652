import { appLibraryDatabase } from '@qelvo/library';
import { useCallback } from 'react';
import { useLoaded } from '../useLoaded';

export function useOpenedPlaylistTitle(playlistId: string | null): string | null {
  const load = useCallback(
    async () => (playlistId ? appLibraryDatabase.playlists.getById(playlistId) : null),
    [playlistId],
  );
  const playlist = useLoaded(load, '[shell] opened playlist not read').value;
  return playlist && playlist.id === playlistId ? playlist.name : null;
}
