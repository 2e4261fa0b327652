import { onAppEvent, type ReloadPlaylistsSource } from '@qelvo/shell';
import type { AddressUnit, BrowseCore, Follower } from '../contracts';
import { selectIsBlocked } from '../selectors';

/** Only these sources reload the lists, because this screen shows its own edits of items without a reload. */
const reloadSources: ReadonlySet<ReloadPlaylistsSource | undefined> = new Set([
  'providers',
  'playlist-management:create',
  'playlist-management:edit',
  'playlist-management:delete',
  'playlist-management:protection',
  'settings:delete-favorites',
  'settings:drive-import',
] as const);

/** Calls `listener` when the lists are out of date, until the returned function is called. */
export const onListsOutdated = (listener: () => void) =>
  onAppEvent('qelvo:reload-playlists', (detail) => {
    if (reloadSources.has(detail?.source)) listener();
  });

/** Tells the shell which playlist is open. */
export function createShellReports(core: BrowseCore, address: AddressUnit): Pick<Follower, 'follow'> {
  const { input, place } = core;
  /**
   * The playlist that the shell was last told. Undefined while the first route's playlist is still being
   * opened.
   */
  let reportedId: string | null | undefined = input.get().initialPlaylistId ? undefined : null;
  return {
    follow() {
      const { openedPlaylistId } = place.state.get();
      if (openedPlaylistId === reportedId) return;
      if (reportedId === undefined && !openedPlaylistId && selectIsBlocked({ ...core, address })) return;
      const { isFullEpgMode, onSetFullEpgMode, onOpenedPlaylistChange } = input.get();
      if (isFullEpgMode && reportedId && openedPlaylistId) onSetFullEpgMode?.(false);
      reportedId = openedPlaylistId;
      onOpenedPlaylistChange?.(openedPlaylistId);
    },
  };
}
