/*
 * Presents one library to its callers and decides behind it whether an operation runs on IndexedDB
 * or on a fallback library. A call first goes through the shared operation lock, then finds out
 * which library is in use, and only then picks the method from that library and runs it with the
 * caller's arguments. Nothing is opened until the first operation or `getLayout` asks for it, and
 * the outcome of that one attempt is kept. The IndexedDB operations share one connection, which
 * holds the open database and what is remembered of earlier reads.
 */
import { warn } from '@qelvo/common';
import type { LibraryDatabase, StorageAdapter } from '../database';
import { openDatabase, runTransaction } from '../indexedDb';
import type { StorageOptions } from '../keyValue/keys';
import { createOperationLock } from '../operationLock';
import { createEmptyLibrarySnapshot } from '../records';
import { bootstrapIfNeeded } from './bootstrap';
import {
  createAssetCollection,
  createGuideCollection,
  createPlaylistCollection,
  createProviderCollection,
  createSeriesCollection,
} from './collections';
import { createLibraryStore } from './libraryStore';
import { changeLocks, readLocks } from './locks';
import { createMemories } from './memory';
import type { LibraryConnection } from './recordStore';
import {
  objectStoreSchemaVersion,
  objectStores,
  type RecordStoreName,
  recordStores,
  upgradeLibrary,
} from './schema';
import { clearAndImportSnapshot, readSnapshot } from './snapshot';

export interface ObjectDatabaseLibraryOptions {
  readonly adapter: StorageAdapter;
  readonly storage: StorageOptions;
  readonly objectDatabaseFactory?: IDBFactory;
  /**
   * Replaces the default name, which is built from `storage.namespace`.
   */
  readonly objectDatabaseName?: string;
  /** Makes the library that is used when IndexedDB can't be opened. */
  readonly fallbackDatabaseFactory: () => LibraryDatabase;
}

/**
 * The part of a library that differs between IndexedDB and the fallback. A whole `LibraryDatabase`
 * also fits this type, so the fallback library can be returned as it is.
 */
type LibraryOperations = Omit<LibraryDatabase, 'adapter' | 'storage' | 'getLayout'>;

/**
 * Runs `create` at the first call and returns the same value from then on. If `create` throws,
 * nothing is kept and the next call tries again. A promise counts as a value even if it rejects
 * later, so an async `create` isn't repeated after a failure.
 */
const once = <T>(create: () => T): (() => T) => {
  // The value is wrapped in an object, so that a made value of `undefined` or `null` still counts
  // as made.
  let made: { readonly value: T } | undefined;
  return () => {
    made ??= { value: create() };
    return made.value;
  };
};

/**
 * Builds the operations for an open database. The operation lock isn't passed in, so the order of
 * reads and writes depends on callers going through `read` and `write` below.
 */
function createOperations(connection: LibraryConnection): LibraryOperations {
  const { database, memories } = connection;
  // Kept in a variable because the library store reuses some methods of these collections.
  const collections = {
    providers: createProviderCollection(connection),
    playlists: createPlaylistCollection(connection),
    assets: createAssetCollection(connection),
    series: createSeriesCollection(connection),
    guides: createGuideCollection(connection),
  };
  return {
    ...collections,
    libraryStore: createLibraryStore(connection, collections),
    listLocks: () => runTransaction(database, [objectStores.meta], 'readonly', readLocks),
    // The locks are read, changed and stored within one readwrite transaction, so no other change
    // of the locks can come in between and be lost.
    changeLocks: (change) =>
      runTransaction(database, [objectStores.meta], 'readwrite', (transaction) =>
        changeLocks(transaction, change),
      ),
    exportSnapshot: () => readSnapshot(database),
    // Without a snapshot, an empty one is imported, which leaves the library cleared. The import
    // touches the rows of several stores, so the memories of all `recordStores` are dropped around
    // it.
    importSnapshot: (snapshot) =>
      memories.forgetAround(recordStores, () =>
        clearAndImportSnapshot(database, snapshot ?? createEmptyLibrarySnapshot()),
      ),
  };
}

export function createObjectDatabaseLibraryDatabase(options: ObjectDatabaseLibraryOptions): LibraryDatabase {
  const { adapter, storage } = options;
  // One lock for each library object. Two objects that open the same database don't wait for each
  // other here.
  const lock = createOperationLock<RecordStoreName>();
  // Made only when it is needed, and then shared by later operations, so what one operation writes
  // to the fallback can be read by the next.
  const getFallback = once(options.fallbackDatabaseFactory);
  // Leaves 'unknown' once: to 'object-database' when the database is ready, or to 'fallback' when
  // an operation finds that it couldn't be made ready.
  let runtimeMode: 'unknown' | 'object-database' | 'fallback' = 'unknown';

  // Operations that start at the same time await the same promise, so the database is opened and
  // bootstrapped only once.
  const ensureObjectDatabaseReady = once(async () => {
    // With the namespace 'app' and no name given, the database is called 'app.indexed-library'. A
    // change to this pattern would make existing installations open a new, empty database.
    const database = await openDatabase(
      {
        factory: options.objectDatabaseFactory,
        name: options.objectDatabaseName ?? `${storage.namespace}.indexed-library`,
        version: objectStoreSchemaVersion,
      },
      upgradeLibrary,
    );
    // Must end before the operations are handed out, so that none of them runs on a library that
    // is only partly set up. An error here has the same effect as a failed open.
    await bootstrapIfNeeded(database, options);
    runtimeMode = 'object-database';
    // The memories are made once for each connection. A write can make a later read forget old
    // bookmarks only because both use the same object.
    return createOperations({ database, memories: createMemories() });
  });

  /** If IndexedDB can't be opened for the first operation, the fallback is used until the app ends. */
  async function resolveOperations(): Promise<LibraryOperations> {
    if (runtimeMode === 'fallback') return getFallback();
    try {
      // The `await` is needed: if the promise were returned without it, a rejection would bypass
      // the `catch` below.
      return await ensureObjectDatabaseReady();
    } catch (error) {
      if (runtimeMode !== 'unknown') throw error;
      // Set at the first failure, so operations that start later return at the top of the
      // function, and the warning is logged once.
      runtimeMode = 'fallback';
      warn('[library] could not be opened', error);
      return getFallback();
    }
  }

  // `select` picks one operation of a library. `read` and `write` return a function that waits for earlier
  // writes, and then runs this operation on the library in IndexedDB, or on the fallback library.
  type Select<Input extends unknown[], Output> = (
    library: LibraryOperations,
  ) => (...input: Input) => Promise<Output>;
  // The library is resolved inside the lock's callback, so the first operation holds its place in
  // the lock while the database opens. `name` is the store whose writes this read has to wait for.
  const read =
    <Input extends unknown[], Output>(select: Select<Input, Output>, name?: RecordStoreName) =>
    (...input: Input) =>
      lock.runRead(async () => select(await resolveOperations())(...input), name);
  // `names` must list the stores whose rows the operation changes, or reads of them could run in
  // the middle of the write. For example, `replaceSeriesForProvider` also names 'assets', because
  // it deletes the episodes of removed series.
  const write =
    <Input extends unknown[], Output>(select: Select<Input, Output>, ...names: RecordStoreName[]) =>
    (...input: Input) =>
      lock.runLocked(async () => select(await resolveOperations())(...input), ...names);

  return {
    adapter,
    storage,
    providers: {
      list: read(({ providers }) => providers.list, 'providers'),
      getById: read(({ providers }) => providers.getById, 'providers'),
      getActive: read(({ providers }) => providers.getActive, 'providers'),
      count: read(({ providers }) => providers.count, 'providers'),
      upsert: write(({ providers }) => providers.upsert, 'providers'),
      upsertMany: write(({ providers }) => providers.upsertMany, 'providers'),
      remove: write(({ providers }) => providers.remove, 'providers'),
      setActive: write(({ providers }) => providers.setActive, 'providers'),
    },
    playlists: {
      list: read(({ playlists }) => playlists.list, 'playlists'),
      listFavorites: read(({ playlists }) => playlists.listFavorites, 'playlists'),
      getById: read(({ playlists }) => playlists.getById, 'playlists'),
      listByProviderAndType: read(({ playlists }) => playlists.listByProviderAndType, 'playlists'),
      countFavorites: read(({ playlists }) => playlists.countFavorites, 'playlists'),
      countByProviderAndType: read(({ playlists }) => playlists.countByProviderAndType, 'playlists'),
      search: read(({ playlists }) => playlists.search, 'playlists'),
      upsert: write(({ playlists }) => playlists.upsert, 'playlists'),
      upsertMany: write(({ playlists }) => playlists.upsertMany, 'playlists'),
      remove: write(({ playlists }) => playlists.remove, 'playlists'),
    },
    assets: {
      getById: read(({ assets }) => assets.getById, 'assets'),
      listByIdPrefix: read(({ assets }) => assets.listByIdPrefix, 'assets'),
      listByPlaylist: read(({ assets }) => assets.listByPlaylist, 'assets'),
      listByName: read(({ assets }) => assets.listByName, 'assets'),
      listEpisodesBySeries: read(({ assets }) => assets.listEpisodesBySeries, 'assets'),
      listByType: read(({ assets }) => assets.listByType, 'assets'),
      countByPlaylist: read(({ assets }) => assets.countByPlaylist, 'assets'),
      search: read(({ assets }) => assets.search, 'assets'),
      upsert: write(({ assets }) => assets.upsert, 'assets'),
      upsertMany: write(({ assets }) => assets.upsertMany, 'assets'),
      remove: write(({ assets }) => assets.remove, 'assets'),
      removeMany: write(({ assets }) => assets.removeMany, 'assets'),
      deleteForPlaylist: write(({ assets }) => assets.deleteForPlaylist, 'assets'),
    },
    series: {
      list: read(({ series }) => series.list, 'series'),
      getById: read(({ series }) => series.getById, 'series'),
      listByIdPrefix: read(({ series }) => series.listByIdPrefix, 'series'),
      getByPlaylistAndSourceSeriesId: read(({ series }) => series.getByPlaylistAndSourceSeriesId, 'series'),
      listByPlaylist: read(({ series }) => series.listByPlaylist, 'series'),
      listByName: read(({ series }) => series.listByName, 'series'),
      countByPlaylist: read(({ series }) => series.countByPlaylist, 'series'),
      search: read(({ series }) => series.search, 'series'),
      upsert: write(({ series }) => series.upsert, 'series'),
      upsertMany: write(({ series }) => series.upsertMany, 'series'),
      remove: write(({ series }) => series.remove, 'series'),
      removeMany: write(({ series }) => series.removeMany, 'series'),
      deleteForPlaylist: write(({ series }) => series.deleteForPlaylist, 'series'),
    },
    guides: {
      listByChannel: read(({ guides }) => guides.listByChannel, 'guides'),
      replaceForChannel: write(({ guides }) => guides.replaceForChannel, 'guides'),
      removeByChannel: write(({ guides }) => guides.removeByChannel, 'guides'),
    },
    libraryStore: {
      activateProvider: write(({ libraryStore }) => libraryStore.activateProvider, 'providers'),
      clearProviderData: write(
        ({ libraryStore }) => libraryStore.clearProviderData,
        'playlists',
        'assets',
        'series',
      ),
      upsertPlaylists: write(({ libraryStore }) => libraryStore.upsertPlaylists, 'playlists'),
      upsertAssets: write(({ libraryStore }) => libraryStore.upsertAssets, 'assets'),
      upsertSeries: write(({ libraryStore }) => libraryStore.upsertSeries, 'series'),
      upsertEpisodes: write(({ libraryStore }) => libraryStore.upsertEpisodes, 'assets'),
      replaceAssetsForPlaylist: write(({ libraryStore }) => libraryStore.replaceAssetsForPlaylist, 'assets'),
      replaceSeriesForPlaylist: write(({ libraryStore }) => libraryStore.replaceSeriesForPlaylist, 'series'),
      replaceAssetsForProviderAndType: write(
        ({ libraryStore }) => libraryStore.replaceAssetsForProviderAndType,
        'assets',
      ),
      replaceSeriesForProvider: write(
        ({ libraryStore }) => libraryStore.replaceSeriesForProvider,
        'assets',
        'series',
      ),
      deletePlaylistWithItems: write(
        ({ libraryStore }) => libraryStore.deletePlaylistWithItems,
        'playlists',
        'assets',
        'series',
      ),
      deleteAssetsForPlaylist: write(({ libraryStore }) => libraryStore.deleteAssetsForPlaylist, 'assets'),
      deleteEpisodesForSeriesInPlaylist: write(
        ({ libraryStore }) => libraryStore.deleteEpisodesForSeriesInPlaylist,
        'assets',
        'series',
      ),
      deleteSeriesForPlaylist: write(({ libraryStore }) => libraryStore.deleteSeriesForPlaylist, 'series'),
    },
    listLocks: read(({ listLocks }) => listLocks),
    changeLocks: write(({ changeLocks }) => changeLocks),
    // Later writes wait until the export has ended. Reads of records don't: they wait only for a `write` that
    // names their store, and this one names none.
    exportSnapshot: write(({ exportSnapshot }) => exportSnapshot),
    importSnapshot: write(({ importSnapshot }) => importSnapshot, ...recordStores),
    // Takes no lock, but starts the opening if nothing has done so yet. A failure is turned into
    // 'fallback' and not thrown, and the fallback library isn't made here.
    getLayout: () =>
      ensureObjectDatabaseReady().then(
        () => 'object-database',
        () => 'fallback',
      ),
  };
}
