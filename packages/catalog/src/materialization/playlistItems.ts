import { warn } from '@qelvo/common';
import {
  type CatalogItem,
  createItemStore,
  type LibraryPageOptions,
  type LibrarySortOption,
  type Playlist,
  type Provider,
  sortPlaylistItemsForQuery,
} from '@qelvo/library';
import { buildEnsurePlaylistItemsKey, fetchPlaylistItems, filterItemsByQuery } from './catalogItems';
import { awaitedPersistChunkSize, firstLoadImmediatePersistChunkSize } from './constants';
import type { MaterializationContext } from './context';
import { createDeferredWrites } from './deferredWrites';
import { createItemHeirs } from './itemHeirs';
import { waitForFirstCatalogPaintOpportunity } from './paintOpportunity';
import {
  markBrowseListPersistenceCompleted,
  markBrowseListPersistenceProgress,
  markBrowseListPersistenceStarted,
} from './persistenceTracker';

/** A category that is being fetched from the provider and written to the library. */
interface PlaylistLoad {
  request: Promise<readonly CatalogItem[]>;
  /** Screens read these items until all are written. Empty before the provider has answered. */
  items: readonly CatalogItem[];
  readonly sortedViews: Map<LibrarySortOption | null, readonly CatalogItem[]>;
  /** Settles when the write has succeeded or failed; null before the write begins. */
  persistence: Promise<void> | null;
  /** True if a caller waits for the write. Then the write no longer waits for idle time. */
  isAwaited: boolean;
  /** True if the category was cleared during the load. Then no more of these items may be stored. */
  isDropped: boolean;
}

type ReadOptions = Pick<LibraryPageOptions, 'query' | 'sortOption'>;

/**
 * Loads the items of a category that is opened for the first time. They can be read from memory immediately,
 * and are written to the library in the background.
 */
export const createPlaylistItems = (context: MaterializationContext) => {
  const { database, markers, keepLocks, resolveBrowser, runningSyncs } = context;
  const store = createItemStore(database);
  const handOnItemLocks = createItemHeirs(context);
  const loads = new Map<string, PlaylistLoad>();
  const deferredWrites = createDeferredWrites<CatalogItem>();

  const hasPlaylistItemsMaterialized = async (providerId: string, { id, type }: Playlist) =>
    (await markers.isSet(markers.typeItems(providerId, type))) ||
    (await markers.isSet(markers.playlistItems(providerId, id)));

  /** False for a playlist that the person has created. Screens open these too, but no provider knows them. */
  const isProviderPlaylist = async (providerId: string, playlist: Playlist) => {
    const stored = (await database.playlists.getById(playlist.id)) ?? playlist;
    return stored.providerId === providerId && !stored.isFavorite;
  };

  /**
   * Fetches a category's items if the library doesn't hold them yet. Null when there is nothing to add to the
   * library.
   */
  const fetchMissingItems = async (provider: Provider, playlist: Playlist) => {
    if (await hasPlaylistItemsMaterialized(provider.id, playlist)) return null;
    if (!(await isProviderPlaylist(provider.id, playlist))) return null;

    // If the provider doesn't answer, show the items that an interrupted write has left in the library.
    const hasStoredItems = async () => (await store.count(playlist)) > 0;
    const fetched = await fetchPlaylistItems(resolveBrowser(provider), provider, playlist).catch(
      async (error: unknown) => {
        if (await hasStoredItems()) return [];
        throw error;
      },
    );
    // An overloaded provider may answer with an empty list. So the category doesn't count as stored, and the
    // next opening requests it again.
    if (fetched.length === 0) return null;
    // In a changed M3U list, a locked entry may have a new id. Its lock must move to that id before the
    // new items are stored.
    await handOnItemLocks(provider, playlist.type);
    return keepLocks(fetched);
  };

  /**
   * Writes items to the library. Their locks are read again first, because the person may have changed them
   * since the items were fetched.
   */
  const writeItems = async (load: PlaylistLoad, items: readonly CatalogItem[]) => {
    const kept = await keepLocks(items);
    if (load.isDropped) return;
    await store.write(kept);
    markBrowseListPersistenceProgress();
  };

  /**
   * Searches may have stored items of this category before. Removes those that the provider no longer lists
   * here, or lists with another id. A running sync removes them itself, and may be storing some of them in
   * another category, with the same ids.
   */
  const removeUnlisted = async (providerId: string, playlist: Playlist, load: PlaylistLoad) => {
    if ([...runningSyncs.values()].includes(providerId)) return;
    const stored = await store.list(playlist);
    if (stored.length === 0 || load.isDropped) return;
    const ids = new Set(load.items.map(({ id }) => id));
    await store.remove(stored.filter(({ id }) => !ids.has(id)));
  };

  const persistFetchedPlaylistItems = async (
    key: string,
    providerId: string,
    playlist: Playlist,
    load: PlaylistLoad,
  ) => {
    let writtenCount = 0;
    const write = async (items: readonly CatalogItem[]) => {
      await writeItems(load, items);
      writtenCount += items.length;
    };
    markBrowseListPersistenceStarted(key);
    try {
      await waitForFirstCatalogPaintOpportunity();
      await removeUnlisted(providerId, playlist, load);
      await write(load.items.slice(0, firstLoadImmediatePersistChunkSize));
      const rest = load.items.slice(firstLoadImmediatePersistChunkSize);
      if (rest.length > 0 && !load.isDropped && !load.isAwaited) await deferredWrites.queue(key, rest, write);
      for (let start = writtenCount; start < load.items.length; start += awaitedPersistChunkSize) {
        await writeItems(load, load.items.slice(start, start + awaitedPersistChunkSize));
      }
      if (!load.isDropped) await markers.set(markers.playlistItems(providerId, playlist.id));
    } catch (error) {
      // This write runs in the background, so no caller gets the error. The category is fetched again when it
      // is next opened.
      warn('[catalog] a category was not stored', error);
    } finally {
      markBrowseListPersistenceCompleted(key);
    }
  };

  const startLoad = (key: string, provider: Provider, playlist: Playlist): PlaylistLoad => {
    const load: PlaylistLoad = {
      request: Promise.resolve([]),
      items: [],
      sortedViews: new Map(),
      persistence: null,
      isAwaited: false,
      isDropped: false,
    };
    const finish = () => {
      if (loads.get(key) === load) loads.delete(key);
    };
    const run = async () => {
      try {
        const items = await fetchMissingItems(provider, playlist);
        if (items && !load.isDropped) {
          load.items = items;
          load.persistence = persistFetchedPlaylistItems(key, provider.id, playlist, load).finally(finish);
        }
        return items ?? [];
      } finally {
        if (!load.persistence) finish();
      }
    };
    loads.set(key, load);
    load.request = run();
    return load;
  };

  const findPendingLoad = (playlist: Playlist): PlaylistLoad | undefined => {
    const keyEnd = buildEnsurePlaylistItemsKey('', playlist);
    return [...loads].find(([key, load]) => load.items.length > 0 && key.endsWith(keyEnd))?.[1];
  };

  const resolvePendingView = (load: PlaylistLoad, sortOption: LibrarySortOption | null = null) => {
    const view = load.sortedViews.get(sortOption) ?? sortPlaylistItemsForQuery(load.items, sortOption);
    load.sortedViews.set(sortOption, view);
    return view;
  };

  const dropLoad = (key: string) => {
    const load = loads.get(key);
    if (load) load.isDropped = true;
    loads.delete(key);
    deferredWrites.drop(key);
  };

  /** Makes the write stop waiting for idle time, which would take minutes for a long list. */
  const hurryLoad = (key: string, load: PlaylistLoad) => {
    load.isAwaited = true;
    deferredWrites.drop(key);
  };

  /** Returns the running loads of one provider. Without an id, returns those of all providers. */
  const listLoads = (providerId?: string) =>
    [...loads].filter(([key]) => providerId === undefined || key.startsWith(`${providerId}::`));

  return {
    /**
     * Resolves when the playlist's items can be read. The result holds only newly fetched items, so it is
     * empty if the library already has them.
     */
    ensurePlaylistItems(provider: Provider, playlist: Playlist): Promise<readonly CatalogItem[]> {
      const key = buildEnsurePlaylistItemsKey(provider.id, playlist);
      return (loads.get(key) ?? startLoad(key, provider, playlist)).request;
    },

    async waitForPlaylistItemsPersistence(provider: Provider, playlist: Playlist): Promise<void> {
      const key = buildEnsurePlaylistItemsKey(provider.id, playlist);
      const load = loads.get(key);
      if (!load) return;
      hurryLoad(key, load);
      // The request may have failed. `ensurePlaylistItems` gives that error to its caller, so it is ignored
      // here.
      await Promise.allSettled([load.request]);
      await load.persistence;
    },

    async getPlaylistItemsCount(playlist: Playlist, options?: Pick<ReadOptions, 'query'>): Promise<number> {
      const load = findPendingLoad(playlist);
      return load ? filterItemsByQuery(load.items, options?.query).length : store.count(playlist, options);
    },

    async getPlaylistItemsBatch(
      playlist: Playlist,
      offset: number,
      limit: number,
      options?: ReadOptions,
    ): Promise<CatalogItem[]> {
      const load = findPendingLoad(playlist);
      if (!load) return store.list(playlist, { ...options, offset, limit });
      const view = resolvePendingView(load, options?.sortOption);
      // A person may have locked some of these titles in another playlist since they were fetched.
      return keepLocks(filterItemsByQuery(view, options?.query).slice(offset, offset + limit));
    },

    /** Resolves when the background writes that are running for this provider have ended. */
    async waitForPendingPlaylistPersistence(providerId: string): Promise<void> {
      const pending = listLoads(providerId);
      for (const [key, load] of pending) hurryLoad(key, load);
      await Promise.all(pending.map(([, load]) => load.persistence));
    },

    /** Stops the background writes of one provider, or of all. Resolves when the running write has ended. */
    async dropPendingWrites(providerId?: string): Promise<void> {
      const pending = listLoads(providerId);
      for (const [key] of pending) dropLoad(key);
      await Promise.all(pending.map(([, load]) => load.persistence));
    },

    dropPlaylist: (providerId: string, playlist: Playlist) =>
      dropLoad(buildEnsurePlaylistItemsKey(providerId, playlist)),
  };
};

export type PlaylistItems = ReturnType<typeof createPlaylistItems>;
