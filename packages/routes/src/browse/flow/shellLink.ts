import { onAppEvent, type ReloadPlaylistsSource } from '@qelvo/shell';
import type { BrowseCore, Follower, RouteUnit } from '../contracts';
import { selectIsBlocked } from '../selectors';

/**
 * The lists are read again only after events from these sources. The browse screen already shows its own
 * changes to items.
 */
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

/**
 * Calls `onOpenedPlaylistChange` whenever a playlist was opened or closed. A change from one playlist to
 * another also closes the full guide.
 */
export function createShellReports(core: BrowseCore, route: RouteUnit): Pick<Follower, 'follow'> {
  const { input, place } = core;
  /**
   * The id that was last passed to `onOpenedPlaylistChange`. Undefined while the first route's playlist is
   * being opened.
   */
  let reportedId: string | null | undefined = input.get().initialPlaylistId ? undefined : null;
  return {
    follow() {
      const { openedPlaylistId } = place.state.get();
      if (openedPlaylistId === reportedId) return;
      if (reportedId === undefined && !openedPlaylistId && selectIsBlocked({ ...core, route })) return;
      const { isFullEpgMode, onSetFullEpgMode, onOpenedPlaylistChange } = input.get();
      if (isFullEpgMode && reportedId && openedPlaylistId) onSetFullEpgMode?.(false);
      reportedId = openedPlaylistId;
      onOpenedPlaylistChange?.(openedPlaylistId);
    },
  };
}
