import type { LibraryDatabase, Provider, StorageAdapter } from '@qelvo/library';
import type { CatalogBrowser } from '../contracts';
import { createCatalogSearch } from './catalogSearch';
import { defaultNamespace } from './constants';
import { createLockKeeper } from './locks';
import { createMarkers } from './markers';
import { createPlaylistItems } from './playlistItems';
import { createProviderSync } from './providerSync';
import { createSeriesEpisodes } from './seriesEpisodes';

export interface CatalogMaterializationServiceOptions {
  /** Stores the markers, which say what parts of a catalogue have been imported. */
  readonly adapter: StorageAdapter;
  readonly database: LibraryDatabase;
  readonly xtreamBrowser: CatalogBrowser;
  readonly m3uBrowser: CatalogBrowser;
  readonly namespace?: string;
}

/**
 * Imports providers' catalogues into the library: a whole catalogue at once, or each category when it is
 * first opened.
 */
export const createCatalogMaterializationService = (options: CatalogMaterializationServiceOptions) => {
  const { adapter, database, xtreamBrowser, m3uBrowser, namespace = defaultNamespace } = options;
  const listeners = new Set<() => void>();
  const context = {
    database,
    markers: createMarkers(adapter, namespace),
    keepLocks: createLockKeeper(database),
    resolveBrowser: (provider: Provider) => (provider.isXtream ? xtreamBrowser : m3uBrowser),
    runningSyncs: new Map<Promise<unknown>, string>(),
    announcePlaylists() {
      for (const listener of listeners) listener();
    },
  };
  const playlistItems = createPlaylistItems(context);
  const {
    ensurePlaylistItems,
    waitForPlaylistItemsPersistence,
    getPlaylistItemsCount,
    getPlaylistItemsBatch,
  } = playlistItems;
  const { searchProviderCatalog, dropSearchSnapshots } = createCatalogSearch(context);
  const { renewStoredEpisodes, ...seriesEpisodes } = createSeriesEpisodes(context);
  const { waitForSyncs, ...providerSync } = createProviderSync(context, playlistItems, {
    renewStoredEpisodes,
    dropSearchSnapshots,
  });

  return {
    ...providerSync,
    ensurePlaylistItems,
    waitForPlaylistItemsPersistence,
    getPlaylistItemsCount,
    getPlaylistItemsBatch,
    searchProviderCatalog,
    ...seriesEpisodes,

    /** Calls `listener` whenever playlists of a provider have been stored, whoever has asked for them. */
    onPlaylistsStored(listener: () => void) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },

    /** Call this before the whole library is replaced, so that old items don't reach the new library. */
    async dropPendingWrites() {
      await waitForSyncs();
      dropSearchSnapshots();
      await playlistItems.dropPendingWrites();
    },
  };
};

export type CatalogMaterializationService = ReturnType<typeof createCatalogMaterializationService>;
