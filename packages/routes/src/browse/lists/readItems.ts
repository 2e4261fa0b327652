import type { CatalogItem } from '@qelvo/catalog';
import { createItemStore, type LibrarySortOption, type Playlist, type Provider } from '@qelvo/library';
import { resolvePlaylistItemSortOptionForRoute } from '@qelvo/shell';
import type { BrowseCore, BrowseServices } from '../contracts';
import { buildKey } from '../latestRun';
import { selectOpenedPlaylist } from '../selectors';
import type { ItemBatch } from './listMemory';

export const defaultCatalogItemBatchSize = 18;
const desktopMovieGridInitialItemBatchSize = 60;

export type ItemsSources = Pick<BrowseCore, 'input' | 'services' | 'playlists' | 'place' | 'sort'>;

export interface ItemsRequest {
  readonly provider: Provider;
  readonly playlist: Playlist;
  readonly options: { readonly query: string; readonly sortOption: LibrarySortOption | undefined };
  readonly batchSize: number;
  /** When this key changes, the person sees another list, which begins at its top. */
  readonly viewKey: string;
  readonly loadKey: string;
}

/** Returns null while the screen doesn't show the items of a playlist. */
export function resolveItemsRequest(sources: ItemsSources): ItemsRequest | null {
  const { routeType, viewMode, isDirectDetailRoute, playlistSearchQuery: query } = sources.input.get();
  const { provider, reloadToken } = sources.playlists.state.get();
  const playlist = selectOpenedPlaylist(sources);
  if (isDirectDetailRoute || !provider || !playlist) return null;

  const sort = sources.sort.state.get();
  const sortOption = resolvePlaylistItemSortOptionForRoute({ routeType, ...sort });
  const isMovieGrid = routeType === 'movie' && viewMode === 'grid';
  const batchSize = isMovieGrid ? desktopMovieGridInitialItemBatchSize : defaultCatalogItemBatchSize;
  const viewKey = buildKey(provider.id, playlist.id, query, sort.sortCount);
  const loadKey = buildKey(viewKey, sortOption, reloadToken, batchSize);
  return { provider, playlist, options: { query, sortOption }, batchSize, viewKey, loadKey };
}

/** Reads one item more than it returns, to know whether more items follow. */
export async function readBatch(
  { catalog }: BrowseServices,
  { playlist, options }: ItemsRequest,
  offset: number,
  limit: number,
): Promise<ItemBatch> {
  const items = await catalog.getPlaylistItemsBatch(playlist, offset, limit + 1, options);
  return { items: items.slice(0, limit), hasMore: items.length > limit };
}

export function loadInitialPlaylistItems(services: BrowseServices, request: ItemsRequest, limit: number) {
  const { catalog, memory } = services;
  const { provider, playlist, options } = request;
  const key = buildKey(provider.id, playlist.id, options.query, options.sortOption, limit);
  return memory.loadFirstBatch(playlist.id, key, async () => {
    const fetched = await catalog.ensurePlaylistItems(provider, playlist);
    // The items have just been fetched, so an earlier count is wrong.
    if (fetched.length > 0) memory.setCount(playlist.id, fetched.length);
    return readBatch(services, request, 0, limit);
  });
}

/** A favourite playlist holds copies of series. There, `id` may also be the id of the original series. */
async function resolveRouteInitialLibraryItem({ library }: BrowseServices, playlist: Playlist, id: string) {
  const item = await createItemStore(library).get(id);
  if (item?.playlistId === playlist.id) return item;
  return playlist.type === 'serie' ? library.series.getByPlaylistAndSourceSeriesId(playlist.id, id) : null;
}

/**
 * Returns the playlist's item with this id, or null if the playlist lacks it. If the item isn't stored yet,
 * first waits until the playlist's items are written.
 */
export async function readRouteItem(
  services: BrowseServices,
  { provider, playlist }: ItemsRequest,
  id: string,
): Promise<CatalogItem | null> {
  const stored = await resolveRouteInitialLibraryItem(services, playlist, id);
  if (stored) return stored;
  await services.catalog.waitForPlaylistItemsPersistence(provider, playlist);
  return resolveRouteInitialLibraryItem(services, playlist, id);
}
