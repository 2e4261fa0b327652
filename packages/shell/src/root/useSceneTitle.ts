import { appLibraryDatabase } from '@qelvo/library';
import { useCallback } from 'react';
import { useLoaded } from '../useLoaded';

/**
 * Returns the playlist's name, or else the route's label. While the name is being read, returns an empty
 * text, because the label would appear for only a moment.
 */
export function useSceneTitle(playlistId: string | null, routeLabel: string): string {
  const load = useCallback(
    async () => (playlistId ? appLibraryDatabase.playlists.getById(playlistId) : null),
    [playlistId],
  );
  const { status, value: playlist } = useLoaded(load, '[shell] opened playlist not read');
  if (playlistId && status === 'loading') return '';
  return (playlist?.id === playlistId && playlist.name) || routeLabel;
}
