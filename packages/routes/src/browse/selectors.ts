import type { CatalogItem } from '@qelvo/catalog';
import type { Playlist } from '@qelvo/library';
import type { BrowseCore, RouteUnit } from './contracts';

// Every change of any store runs these selectors again, so none of them may loop over a list.

export type BrowseLoadState = 'idle' | 'catalog' | 'initial-loading';

type Lists = Pick<BrowseCore, 'playlists' | 'place' | 'items'>;

export function selectOpenedPlaylist(core: Pick<Lists, 'playlists' | 'place'>): Playlist | null {
  const id = core.place.state.get().openedPlaylistId;
  return (id && core.playlists.state.get().playlistsById.get(id)) || null;
}

export function selectSelectedItem({ place, items }: Pick<Lists, 'place' | 'items'>): CatalogItem | null {
  const { selectedItemId, directItem } = place.state.get();
  return items.find(selectedItemId) ?? (directItem?.id === selectedItemId ? directItem : null);
}

/** The item on the detail page or, while the page is closed, the focused item of the list. */
export function selectDetailItem({ place, items }: Pick<Lists, 'place' | 'items'>): CatalogItem | null {
  const { directItem, isDetailView, selectedItemId, previewItemId } = place.state.get();
  return directItem ?? items.find(isDetailView ? selectedItemId : previewItemId);
}

export const selectIsDetailPageOpen = (core: Pick<Lists, 'place' | 'items'>) =>
  core.place.state.get().isDetailView && selectDetailItem(core) !== null;

export function selectLoadState(core: Lists): BrowseLoadState {
  const { isLoading, reloadToken, playlistsReadyToken } = core.playlists.state.get();
  const isLoadingItems = core.items.isLoading();
  if (isLoadingItems && core.items.state.get().playlistId !== core.place.state.get().openedPlaylistId) {
    return 'initial-loading';
  }
  return isLoadingItems || isLoading || reloadToken !== playlistsReadyToken ? 'catalog' : 'idle';
}

/**
 * True while something is loading and there is nothing to show yet. An open list or detail page stays in view
 * during a reload.
 */
export function selectIsBlockingCatalogLoad(core: Lists): boolean {
  const loadState = selectLoadState(core);
  if (loadState !== 'catalog') return loadState === 'initial-loading';
  return core.items.state.get().playlistId === null && !selectIsDetailPageOpen(core);
}

/** True while a spinner is shown instead of the view. The full guide has its own loading indicator. */
export const selectIsBlocked = (browse: Lists & Pick<BrowseCore, 'input'> & { readonly route: RouteUnit }) =>
  !browse.input.get().isFullEpgMode && (selectIsBlockingCatalogLoad(browse) || browse.route.isOpening());

export type BrowseView = 'support' | 'playlists' | 'live' | 'catalog' | 'direct-detail';

export function selectView(core: Lists & Pick<BrowseCore, 'input'>): BrowseView {
  const { favoritesHub, isDirectDetailRoute, isFullEpgMode, routeType } = core.input.get();
  if (favoritesHub) return 'playlists';
  if (isDirectDetailRoute && selectIsDetailPageOpen(core)) return 'direct-detail';
  if (routeType === 'live' && isFullEpgMode) return 'live';
  if (!core.playlists.state.get().provider) return 'support';
  if (isDirectDetailRoute || !selectOpenedPlaylist(core)) return 'playlists';
  return routeType === 'live' ? 'live' : 'catalog';
}
