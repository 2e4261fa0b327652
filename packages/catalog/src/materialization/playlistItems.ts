import { warn } from '@qelvo/common';
import {
  type LibraryPageOptions,
  type LibrarySortOption,
  type Playlist,
  type Provider,
  sortPlaylistItemsForQuery,
} from '@qelvo/library';
import {
  buildEnsurePlaylistItemsKey,
  type CatalogItem,
  createItemStore,
  fetchPlaylistItems,
  filterItemsByQuery,
} from './catalogItems';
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

/** One category on its way from the provider into the library. */
interface PlaylistLoad {
  request: Promise<readonly CatalogItem[]>;
  /** What screens read until all of it is written; empty before the provider has answered. */
  items: readonly CatalogItem[];
  readonly sortedViews: Map<LibrarySortOption | null, readonly CatalogItem[]>;
  /** Settles when the write has ended, well or not; null before it began. */
  persistence: Promise<void> | null;
  /** Somebody waits for the write, so it no longer waits for idle time. */
  isAwaited: boolean;
  /** The category was cleared meanwhile: nothing more of the load may be kept. */
  isDropped: boolean;
}

type ReadOptions = Pick<LibraryPageOptions, 'query' | 'sortOption'>;

/**
 * The items of a category that is opened for the first time: fetched, readable from memory at once, and
 * written to the library in the background.
 */
export const createPlaylistItems = (context: MaterializationContext) => {
  const { database, markers, keepLocks, resolveBrowser } = context;
  const store = createItemStore(database);
  const handOnItemLocks = createItemHeirs(context);
  const loads = new Map<string, PlaylistLoad>();
  const deferredWrites = createDeferredWrites<CatalogItem>();

  const hasPlaylistItemsMaterialized = async (providerId: string, { id, type }: Playlist) =>
    (await markers.isSet(markers.typeItems(providerId, type))) ||
    (await markers.isSet(markers.playlistItems(providerId, id)));

  /** Screens also open playlists of the person's own, which no provider knows. */
  const isProviderPlaylist = async (providerId: string, playlist: Playlist) => {
    const stored = (await database.playlists.getById(playlist.id)) ?? playlist;
    return stored.providerId === providerId && !stored.isFavorite;
  };

  /** Null when the library already holds all that can be had. */
  const fetchMissingItems = async (provider: Provider, playlist: Playlist) => {
    if (await hasPlaylistItemsMaterialized(provider.id, playlist)) return null;
    if (!(await isProviderPlaylist(provider.id, playlist))) return null;

    // Without a marker, stored items may be what is left of an interrupted write. They stand in for a
    // provider that doesn't answer, and the next opening asks it again.
    const hasStoredItems = async () => (await store.count(playlist)) > 0;
    const fetched = await fetchPlaylistItems(resolveBrowser(provider), provider, playlist).catch(
      async (error: unknown) => {
        if (await hasStoredItems()) return [];
        throw error;
      },
    );
    // An overloaded panel answers with an empty list, so that is never marked as all there is.
    if (fetched.length === 0) return null;
    // The list may be newer than the one that brought the category.
    await handOnItemLocks(provider, playlist.type);
    return keepLocks(fetched);
  };

  /** The items are taken as they were fetched, with the locks as they are now. */
  const writeItems = async (load: PlaylistLoad, items: readonly CatalogItem[]) => {
    const kept = await keepLocks(items);
    if (load.isDropped) return;
    await store.upsert(kept);
    markBrowseListPersistenceProgress();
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
      await write(load.items.slice(0, firstLoadImmediatePersistChunkSize));
      const rest = load.items.slice(firstLoadImmediatePersistChunkSize);
      if (rest.length > 0 && !load.isDropped && !load.isAwaited) await deferredWrites.queue(key, rest, write);
      for (let start = writtenCount; start < load.items.length; start += awaitedPersistChunkSize) {
        await writeItems(load, load.items.slice(start, start + awaitedPersistChunkSize));
      }
      if (!load.isDropped) await markers.set(markers.playlistItems(providerId, playlist.id));
    } catch (error) {
      // Nobody waits for this write. Without its marker the category is fetched again when next opened.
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

  /** What is left of the background write is written at once: in idle time a long list would take minutes. */
  const hurryLoad = (key: string, load: PlaylistLoad) => {
    load.isAwaited = true;
    deferredWrites.drop(key);
  };

  /** Of one provider, or of all. */
  const listLoads = (providerId?: string) =>
    [...loads].filter(([key]) => providerId === undefined || key.startsWith(`${providerId}::`));

  return {
    /** Resolves when the playlist's items can be read, with those that were fetched for it. */
    ensurePlaylistItems(provider: Provider, playlist: Playlist): Promise<readonly CatalogItem[]> {
      const key = buildEnsurePlaylistItemsKey(provider.id, playlist);
      return (loads.get(key) ?? startLoad(key, provider, playlist)).request;
    },

    async waitForPlaylistItemsPersistence(provider: Provider, playlist: Playlist): Promise<void> {
      const key = buildEnsurePlaylistItemsKey(provider.id, playlist);
      const load = loads.get(key);
      if (!load) return;
      hurryLoad(key, load);
      // Whoever asked for the items is told of a failure; here only the end matters.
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
      return filterItemsByQuery(view, options?.query).slice(offset, offset + limit);
    },

    /** Waits for the background writes that are under way now. */
    async waitForPendingPlaylistPersistence(providerId: string): Promise<void> {
      const pending = listLoads(providerId);
      for (const [key, load] of pending) hurryLoad(key, load);
      await Promise.all(pending.map(([, load]) => load.persistence));
    },

    /** Gives up a provider's background writes, or all. Resolves when the last chunk that had begun is written. */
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
