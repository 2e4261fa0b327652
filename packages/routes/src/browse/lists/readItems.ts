import type { CatalogItem } from '@qelvo/catalog';
import type { LibrarySortOption, Playlist, Provider } from '@qelvo/library';
import { resolvePlaylistItemSortOptionForRoute } from '@qelvo/shell';
import type { BrowseCore, BrowseServices } from '../contracts';
import { buildKey } from '../latestRun';
import { selectOpenedPlaylist } from '../selectors';
import type { FirstBatch } from './listMemory';

export const defaultCatalogItemBatchSize = 18;
const desktopMovieGridInitialItemBatchSize = 60;

export type ItemsSources = Pick<BrowseCore, 'input' | 'services' | 'playlists' | 'place' | 'sort'>;

export interface ItemsRequest {
  readonly provider: Provider;
  readonly playlist: Playlist;
  readonly options: { readonly query: string; readonly sortOption: LibrarySortOption | undefined };
  readonly batchSize: number;
  /** Which items, in which order. */
  readonly viewKey: string;
  readonly loadKey: string;
}

/** Null where no items are to be shown. */
export function resolveItemsRequest(sources: ItemsSources): ItemsRequest | null {
  const { routeType, viewMode, isDirectDetailRoute, playlistSearchQuery: query } = sources.input.get();
  const { provider, reloadToken } = sources.playlists.state.get();
  const playlist = selectOpenedPlaylist(sources);
  if (isDirectDetailRoute || !provider || !playlist) return null;

  const sortOption = resolvePlaylistItemSortOptionForRoute({ routeType, ...sources.sort.state.get() });
  const isMovieGrid = routeType === 'movie' && viewMode === 'grid';
  const batchSize = isMovieGrid ? desktopMovieGridInitialItemBatchSize : defaultCatalogItemBatchSize;
  const viewKey = buildKey(provider.id, playlist.id, query, sortOption);
  const loadKey = buildKey(viewKey, reloadToken, batchSize);
  return { provider, playlist, options: { query, sortOption }, batchSize, viewKey, loadKey };
}

export function loadInitialPlaylistItems(
  { catalog, memory }: BrowseServices,
  { provider, playlist, options, viewKey }: ItemsRequest,
  limit: number,
): Promise<FirstBatch> {
  return memory.loadFirstBatch(playlist.id, buildKey(viewKey, limit), async () => {
    await catalog.ensurePlaylistItems(provider, playlist);
    const [totalCount, firstBatch] = await Promise.all([
      catalog.getPlaylistItemsCount(playlist, options),
      catalog.getPlaylistItemsBatch(playlist, 0, limit, options),
    ]);
    // The first opening brings the items: what was counted before it is wrong now.
    if (!options.query.trim()) memory.setCount(playlist.id, totalCount);
    return { totalCount, firstBatch };
  });
}

/** A favourite playlist holds a copy of a series, which answers for the series it was made from. */
async function resolveRouteInitialLibraryItem({ library }: BrowseServices, playlist: Playlist, id: string) {
  const isSeries = playlist.type === 'serie';
  const item = await (isSeries ? library.series : library.assets).getById(id);
  if (item?.playlistId === playlist.id) return item;
  return isSeries ? library.series.getByPlaylistAndSourceSeriesId(playlist.id, id) : null;
}

/** The playlist's item of this id, which may still be on its way into the library. */
export async function readAddressItem(
  services: BrowseServices,
  { provider, playlist }: ItemsRequest,
  id: string,
): Promise<CatalogItem | null> {
  const stored = await resolveRouteInitialLibraryItem(services, playlist, id);
  if (stored) return stored;
  await services.catalog.waitForPlaylistItemsPersistence(provider, playlist);
  return resolveRouteInitialLibraryItem(services, playlist, id);
}
