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
  readonly objectDatabaseName?: string;
  /** Makes the library that is used when IndexedDB can't be opened. */
  readonly fallbackDatabaseFactory: () => LibraryDatabase;
}

type LibraryOperations = Omit<LibraryDatabase, 'adapter' | 'storage' | 'getLayout'>;
type OperationGroup = RecordStoreName | 'libraryStore';
type Run = <T>(operation: () => Promise<T>) => Promise<T>;

const once = <T>(create: () => T): (() => T) => {
  let made: { readonly value: T } | undefined;
  return () => {
    made ??= { value: create() };
    return made.value;
  };
};

function createOperations(connection: LibraryConnection): LibraryOperations {
  const { database, memories } = connection;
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
    changeLocks: (change) =>
      runTransaction(database, [objectStores.meta], 'readwrite', (transaction) =>
        changeLocks(transaction, change),
      ),
    exportSnapshot: () => readSnapshot(database),
    importSnapshot: (snapshot) =>
      memories.forgetAround(recordStores, () =>
        clearAndImportSnapshot(database, snapshot ?? createEmptyLibrarySnapshot()),
      ),
  };
}

export function createObjectDatabaseLibraryDatabase(options: ObjectDatabaseLibraryOptions): LibraryDatabase {
  const { adapter, storage } = options;
  const lock = createOperationLock<RecordStoreName>();
  const getFallback = once(options.fallbackDatabaseFactory);
  let runtimeMode: 'unknown' | 'object-database' | 'fallback' = 'unknown';

  const ensureObjectDatabaseReady = once(async () => {
    const database = await openDatabase(
      {
        factory: options.objectDatabaseFactory,
        name: options.objectDatabaseName ?? `${storage.namespace}.indexed-library`,
        version: objectStoreSchemaVersion,
      },
      upgradeLibrary,
    );
    await bootstrapIfNeeded(database, options);
    runtimeMode = 'object-database';
    return createOperations({ database, memories: createMemories() });
  });

  /** If IndexedDB can't be opened for the first operation, the fallback is used until the app ends. */
  async function resolveOperations(): Promise<LibraryOperations> {
    if (runtimeMode === 'fallback') return getFallback();
    try {
      return await ensureObjectDatabaseReady();
    } catch (error) {
      if (runtimeMode !== 'unknown') throw error;
      runtimeMode = 'fallback';
      return getFallback();
    }
  }

  const runOperation = async <T>(operation: (library: LibraryOperations) => Promise<T>): Promise<T> =>
    operation(await resolveOperations());

  /**
   * Makes a function for each name in `runs`. Each of them waits for earlier writes, and then calls the
   * function of the same name in the library that is in use: the one in IndexedDB, or the fallback.
   */
  function route<Group extends OperationGroup>(
    group: Group,
    runs: Record<keyof LibraryDatabase[Group], Run>,
  ): LibraryDatabase[Group] {
    const routed = Object.entries<Run>(runs).map(([name, run]) => [
      name,
      (...input: unknown[]) =>
        run(() =>
          runOperation((library) => {
            const operations: object = library[group];
            return Reflect.get(operations, name)(...input);
          }),
        ),
    ]);
    return Object.fromEntries(routed);
  }

  const read =
    (name: RecordStoreName): Run =>
    (operation) =>
      lock.runRead(operation, name);
  const write =
    (...names: RecordStoreName[]): Run =>
    (operation) =>
      lock.runLocked(operation, ...names);

  return {
    adapter,
    storage,
    providers: route('providers', {
      list: read('providers'),
      getById: read('providers'),
      getActive: read('providers'),
      count: read('providers'),
      upsert: write('providers'),
      upsertMany: write('providers'),
      remove: write('providers'),
      setActive: write('providers'),
    }),
    playlists: route('playlists', {
      list: read('playlists'),
      listFavorites: read('playlists'),
      getById: read('playlists'),
      listByProviderAndType: read('playlists'),
      countFavorites: read('playlists'),
      countByProviderAndType: read('playlists'),
      search: read('playlists'),
      upsert: write('playlists'),
      upsertMany: write('playlists'),
      remove: write('playlists'),
    }),
    assets: route('assets', {
      getById: read('assets'),
      listByPlaylist: read('assets'),
      listByName: read('assets'),
      listEpisodesBySeries: read('assets'),
      listByType: read('assets'),
      countByPlaylist: read('assets'),
      search: read('assets'),
      upsert: write('assets'),
      upsertMany: write('assets'),
      remove: write('assets'),
      removeMany: write('assets'),
      deleteForPlaylist: write('assets'),
    }),
    series: route('series', {
      list: read('series'),
      getById: read('series'),
      getByPlaylistAndSourceSeriesId: read('series'),
      listByPlaylist: read('series'),
      listByName: read('series'),
      countByPlaylist: read('series'),
      search: read('series'),
      upsert: write('series'),
      upsertMany: write('series'),
      remove: write('series'),
      removeMany: write('series'),
      deleteForPlaylist: write('series'),
    }),
    guides: route('guides', {
      listByChannel: read('guides'),
      replaceForChannel: write('guides'),
      removeByChannel: write('guides'),
    }),
    libraryStore: route('libraryStore', {
      activateProvider: write('providers'),
      clearProviderData: write('playlists', 'assets', 'series'),
      upsertPlaylists: write('playlists'),
      upsertAssets: write('assets'),
      upsertSeries: write('series'),
      upsertEpisodes: write('assets'),
      replaceAssetsForPlaylist: write('assets'),
      replaceSeriesForPlaylist: write('series'),
      replaceAssetsForProviderAndType: write('assets'),
      replaceSeriesForProvider: write('assets', 'series'),
      deletePlaylistWithItems: write('playlists', 'assets', 'series'),
      deleteAssetsForPlaylist: write('assets'),
      deleteEpisodesForSeriesInPlaylist: write('assets', 'series'),
      deleteSeriesForPlaylist: write('series'),
    }),
    listLocks: () => lock.runRead(() => runOperation((library) => library.listLocks())),
    changeLocks: (change) => lock.runLocked(() => runOperation((library) => library.changeLocks(change))),
    // Later writes wait until the export has ended. Reads of records don't: they wait only for calls of
    // `runLocked` that name their store, and this call names none.
    exportSnapshot: () => lock.runLocked(() => runOperation((library) => library.exportSnapshot())),
    importSnapshot: (...input) =>
      write(...recordStores)(() => runOperation((library) => library.importSnapshot(...input))),
    getLayout: () =>
      ensureObjectDatabaseReady().then(
        () => 'object-database',
        () => 'fallback',
      ),
  };
}
