import {
  type Asset,
  type ContentType,
  isSeriesRecord,
  type LibraryDatabase,
  type LibraryPageOptions,
  matchesContainsQuery,
  type Playlist,
  type Provider,
  type Series,
} from '@qelvo/library';
import type { CatalogBrowser } from '../contracts';
import { isProviderWide } from './providerWide';

/** What a playlist holds: series in a playlist of series, assets in every other. */
export type CatalogItem = Asset | Series;

export const isAssetRecord = (item: CatalogItem): item is Asset => !isSeriesRecord(item);

/** Returns the key that stands for a playlist while its items are being loaded and stored. */
export const buildEnsurePlaylistItemsKey = (providerId: string, playlist: Pick<Playlist, 'id' | 'type'>) =>
  `${providerId}::${playlist.type}::${playlist.id}`;

export const filterItemsByQuery = <Item extends { readonly name?: string }>(
  items: readonly Item[],
  query?: string,
): Item[] => (query?.trim() ? items.filter((item) => matchesContainsQuery(item, query)) : [...items]);

/** Reads and writes the items of a playlist, whether they are series or assets. */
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
