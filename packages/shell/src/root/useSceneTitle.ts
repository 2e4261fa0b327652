import { appLibraryDatabase } from '@qelvo/library';
import { useCallback } from 'react';
import { useLoaded } from '../useLoaded';

/** The playlist's name, or else the route's label. Empty while the name is read: the label would flash by. */
export function useSceneTitle(playlistId: string | null, routeLabel: string): string {
  const load = useCallback(
    async () => (playlistId ? appLibraryDatabase.playlists.getById(playlistId) : null),
    [playlistId],
  );
  const { status, value: playlist } = useLoaded(load, '[shell] opened playlist not read');
  if (playlistId && status === 'loading') return '';
  return (playlist?.id === playlistId && playlist.name) || routeLabel;
}
