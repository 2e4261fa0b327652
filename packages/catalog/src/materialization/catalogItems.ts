import {
  type CatalogItem,
  type ContentType,
  matchesContainsQuery,
  type Playlist,
  type Provider,
} from '@qelvo/library';
import type { CatalogBrowser } from '../contracts';
import { isProviderWide } from './providerWide';

/** Returns the key that stands for a playlist while its items are being loaded and stored. */
export const buildEnsurePlaylistItemsKey = (providerId: string, playlist: Pick<Playlist, 'id' | 'type'>) =>
  `${providerId}::${playlist.type}::${playlist.id}`;

export const filterItemsByQuery = <Item extends { readonly name?: string }>(
  items: readonly Item[],
  query?: string,
): Item[] => (query?.trim() ? items.filter((item) => matchesContainsQuery(item, query)) : [...items]);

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
