import { warn } from '@qelvo/common';
import {
  type CatalogItem,
  type ContentType,
  contentTypes,
  createItemStore,
  type IdSpan,
  isAssetRecord,
  isSeriesRecord,
} from '@qelvo/library';
import { buildProviderWidePlaylistId } from '../foundations/identifiers';
import { runInSlices } from '../foundations/slices';
import { fetchAllItems, fetchPlaylistItems } from './catalogItems';
import { providerSyncFallbackConcurrency, providerSyncPartSize } from './constants';
import type { MaterializationContext } from './context';
import { splitByIds } from './idSpans';
import { mapWithConcurrency } from './mapWithConcurrency';
import { type Report, stageNames } from './progress';
import {
  createEmptyCatalogError,
  type Listing,
  orNoneIfLacking,
  type ProviderPlaylists,
} from './providerPlaylists';

/** Returns a function that replaces a provider's stored categories and items by those that it lists now. */
export const createListingSync = (context: MaterializationContext, playlists: ProviderPlaylists) => {
  const { database, markers, resolveBrowser } = context;
  const { libraryStore } = database;
  const store = createItemStore(database);

  /**
   * Requests all items of a type in one list. If that fails or the list is empty, requests them category by
   * category.
   */
  const fetchProviderItems = async (listing: Listing, type: ContentType): Promise<readonly CatalogItem[]> => {
    const { provider, stored } = listing;
    const browser = resolveBrowser(provider);
    const categories = listing.categories.filter((category) => category.type === type);
    const providerWideId = buildProviderWidePlaylistId(provider.id, type);
    const playlistIds = new Set<string | null>([providerWideId, ...categories.map(({ id }) => id)]);
    const isListed = (item: CatalogItem) =>
      item.providerId === provider.id && playlistIds.has(item.playlistId);

    const all = await orNoneIfLacking(fetchAllItems(browser, provider, type), type, stored).catch(
      (error: unknown) => {
        // A server without series may answer with an error when it is asked for them. This counts as an empty
        // list, unless the library already holds series.
        if (categories.length === 0 && stored.some((playlist) => playlist.type === type)) throw error;
        warn('[catalog] no list of all items, asking by category', error);
        return [];
      },
    );
    if (all.length > 0) return all.filter(isListed);

    const lists = await mapWithConcurrency(categories, providerSyncFallbackConcurrency, (category) =>
      orNoneIfLacking(fetchPlaylistItems(browser, provider, category), type, stored),
    );
    const items = lists.flat().filter(isListed);
    if (items.length === 0) return [];
    // Items without a category can't be requested by category, so the stored ones are kept.
    const ids = new Set(items.map(({ id }) => id));
    const unlisted = await store.list({ id: providerWideId, type });
    return items.concat(unlisted.filter(({ id }) => !ids.has(id)));
  };

  const replacePart = async (providerId: string, type: ContentType, items: CatalogItem[], span: IdSpan) => {
    if (type !== 'serie') {
      return libraryStore.replaceAssetsForProviderAndType(
        providerId,
        type,
        items.filter(isAssetRecord),
        span,
      );
    }
    const removed = await libraryStore.replaceSeriesForProvider(
      providerId,
      items.filter(isSeriesRecord),
      span,
    );
    for (const id of removed) await markers.remove(markers.seriesEpisodes(providerId, id));
  };

  /**
   * Only IndexedDB can replace a part of the items. Every other storage writes all items each time, so it
   * gets them all at once.
   */
  const resolvePartSize = async () =>
    (await database.getLayout()) === 'object-database' ? providerSyncPartSize : Number.POSITIVE_INFINITY;

  const saveItems = async (listing: Listing, type: ContentType, fetched: readonly CatalogItem[]) => {
    const providerId = listing.provider.id;
    const providerWideId = buildProviderWidePlaylistId(providerId, type);
    const unlisted = fetched.filter(({ playlistId }) => playlistId === providerWideId);
    for (const part of await runInSlices(splitByIds(fetched, await resolvePartSize()))) {
      await replacePart(providerId, type, part.items, part.span);
    }
    await playlists.setProviderWideCount(listing, type, unlisted.length);
    await markers.set(markers.typeItems(providerId, type));
  };

  /**
   * Imports the catalogue of a new provider. The categories are stored first, so that the provider can be
   * used while its items arrive.
   */
  const importCatalog = async (listing: Listing, report: Report) => {
    const startFetch = (type: ContentType) => {
      const fetch = fetchProviderItems(listing, type);
      // `importCatalog` awaits this promise only later. Without this line, an earlier failure would be
      // reported as unhandled.
      fetch.catch(() => {});
      return fetch;
    };
    await playlists.replaceProviderPlaylists(listing);
    let fetch = startFetch('live');
    for (const [position, type] of contentTypes.entries()) {
      report(`fetching-${stageNames[type]}-items`);
      const items = await fetch;
      report(`saving-${stageNames[type]}-items`);
      // Fetch the next type while this one is being saved.
      const nextType = contentTypes[position + 1];
      if (nextType) fetch = startFetch(nextType);
      await saveItems(listing, type, items);
    }
  };

  /**
   * True if the library holds items of a category that the provider still lists. If the provider then sends
   * no items, this counts as an error.
   */
  const withholdsItems = async ({ categories }: Listing, type: ContentType) => {
    for (const category of categories) {
      if (category.type === type && (await store.count(category)) > 0) return true;
    }
    return false;
  };

  /**
   * Updates a catalogue that the library already holds. Nothing is changed before the provider has sent all
   * lists, because any of the requests may fail.
   */
  const updateCatalog = async (listing: Listing, report: Report) => {
    report('fetching-live-items');
    const fetched = new Map<ContentType, readonly CatalogItem[]>();
    for (const type of contentTypes) {
      const items = await fetchProviderItems(listing, type);
      if (items.length === 0 && (await withholdsItems(listing, type))) throw createEmptyCatalogError(listing);
      fetched.set(type, items);
    }
    if ([...fetched.values()].every((items) => items.length === 0)) throw createEmptyCatalogError(listing);

    await playlists.replaceProviderPlaylists(listing);
    for (const [type, items] of fetched) {
      if (type !== 'live') report(`fetching-${stageNames[type]}-items`);
      report(`saving-${stageNames[type]}-items`);
      await saveItems(listing, type, items);
    }
  };

  return (listing: Listing, report: Report): Promise<void> => {
    report('saving-library');
    return listing.stored.length > 0 ? updateCatalog(listing, report) : importCatalog(listing, report);
  };
};
