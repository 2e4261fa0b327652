import {
  type Asset,
  type ContentType,
  comparePositions,
  compareStrings,
  isSeriesRecord,
  type LibraryDatabase,
  type LibraryPageOptions,
  type LibrarySortOption,
  matchesContainsQuery,
  type Playlist,
  type Provider,
  resolveSortableAddedAt,
  type Series,
} from '@qelvo/library';
import type { CatalogBrowser } from '../contracts';
import { isProviderWide } from './providerWide';

/** What a playlist holds: series in a playlist of series, assets in every other. */
export type CatalogItem = Asset | Series;

export const isAssetRecord = (item: CatalogItem): item is Asset => !isSeriesRecord(item);

/** Names one playlist's item load everywhere. */
export const buildEnsurePlaylistItemsKey = (providerId: string, playlist: Pick<Playlist, 'id' | 'type'>) =>
  `${providerId}::${playlist.type}::${playlist.id}`;

export const filterItemsByQuery = <Item extends { readonly name?: string }>(
  items: readonly Item[],
  query?: string,
): Item[] => (query?.trim() ? items.filter((item) => matchesContainsQuery(item, query)) : [...items]);

const compareAddedAt = (left: CatalogItem, right: CatalogItem, direction: 1 | -1) => {
  const leftAddedAt = resolveSortableAddedAt(left.addedAt);
  const rightAddedAt = resolveSortableAddedAt(right.addedAt);
  if (leftAddedAt === null || rightAddedAt === null) {
    return Number(leftAddedAt === null) - Number(rightAddedAt === null);
  }
  return (leftAddedAt - rightAddedAt) * direction;
};

const comparators: Readonly<Record<LibrarySortOption, (left: CatalogItem, right: CatalogItem) => number>> = {
  'name-asc': (left, right) => compareStrings(left.name, right.name),
  'name-desc': (left, right) => compareStrings(right.name, left.name),
  'added-asc': (left, right) => compareAddedAt(left, right, 1),
  'added-desc': (left, right) => compareAddedAt(left, right, -1),
};

/** Sorts as the library would. */
export const sortPendingPlaylistItems = (
  items: readonly CatalogItem[],
  sortOption: LibrarySortOption,
): CatalogItem[] =>
  items.toSorted((left, right) => comparators[sortOption](left, right) || comparePositions(left, right));

/** The library's operations on the items of a playlist, whichever of the two kinds they are. */
export const createItemStore = ({ assets, series, libraryStore }: LibraryDatabase) => ({
  count: (playlist: Playlist, options?: Pick<LibraryPageOptions, 'query'>): Promise<number> =>
    playlist.type === 'serie'
      ? series.countByPlaylist(playlist.id, options)
      : assets.countByPlaylist(playlist.id, playlist.type, options),

  list: (playlist: Pick<Playlist, 'id' | 'type'>, options?: LibraryPageOptions): Promise<CatalogItem[]> =>
    playlist.type === 'serie'
      ? series.listByPlaylist(playlist.id, options)
      : assets.listByPlaylist(playlist.id, options),

  async upsert(items: readonly CatalogItem[]): Promise<void> {
    const seriesItems = items.filter(isSeriesRecord);
    const assetItems = items.filter(isAssetRecord);
    if (seriesItems.length > 0) await libraryStore.upsertSeries(seriesItems);
    if (assetItems.length > 0) await libraryStore.upsertAssets(assetItems);
  },
});

/** Asks the provider for all its items of one type. */
export const fetchAllItems = (
  browser: CatalogBrowser,
  provider: Provider,
  type: ContentType,
): Promise<CatalogItem[]> =>
  type === 'serie' ? browser.listSeriesByProvider(provider) : browser.listAssetsByProvider(provider, type);

/** Asks the provider for the items of one category. */
export const fetchPlaylistItems = async (
  browser: CatalogBrowser,
  provider: Provider,
  playlist: Playlist,
): Promise<CatalogItem[]> => {
  if (isProviderWide(provider.id, playlist)) {
    const items = await fetchAllItems(browser, provider, playlist.type);
    return items.filter(({ playlistId }) => playlistId === playlist.id);
  }
  return playlist.type === 'serie'
    ? browser.listSeriesByPlaylist(provider, playlist)
    : browser.listAssetsByPlaylist(provider, playlist);
};
