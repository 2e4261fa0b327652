import { type ReactNode, useEffect, useState } from 'react';
import type { AppRouteType, Translate } from '../contracts';
import type { PlaylistManagement } from '../root/playlistManagement';
import { useStore } from '../store';
import { PlaylistDialogs } from './PlaylistDialogs';
import { createPlaylistActions } from './playlistActions';

/** Playlists as the shell manages them, for the route in view. It draws `dialogs`. */
export function usePlaylistManagement(
  route: AppRouteType,
  t: Translate,
): PlaylistManagement & { readonly dialogs: ReactNode } {
  const [actions] = useState(createPlaylistActions);
  const { viewMode, editMode, selectedIds, dialog } = useStore(actions.state, (current) => current);
  useEffect(() => {
    void actions.enterRoute(route);
  }, [actions, route]);

  return {
    ...actions,
    viewMode,
    editMode,
    batchSelectionCount: selectedIds.length,
    dialogs: dialog && <PlaylistDialogs dialog={dialog} actions={actions} t={t} />,
  };
}
