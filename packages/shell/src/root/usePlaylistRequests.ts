/*
 * Passes app events on to the playlist actions while the component is mounted, and subscribes
 * again when an action's identity changes.
 */
import { useEffect } from 'react';
import { onAppEvent } from '../events';
import type { PlaylistManagement } from '../playlists/usePlaylistManagement';

/** Opens the playlist dialogs that screens ask for. */
export function usePlaylistRequests({ requestCreate, requestEditById }: PlaylistManagement) {
  useEffect(() => onAppEvent('qelvo:create-favorite-playlist', requestCreate), [requestCreate]);
  useEffect(
    () =>
      onAppEvent('qelvo:edit-playlist-request', (detail) => {
        // A request without a playlist id is ignored.
        if (detail?.playlistId) requestEditById(detail.playlistId);
      }),
    [requestEditById],
  );
}
