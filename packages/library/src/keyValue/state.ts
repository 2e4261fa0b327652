/*
 * Keeps the library as JSON texts in a key-value storage: one for each collection, one for the
 * locks and one for the schema version. Every function first awaits the schema check, then works
 * through one shared operation lock. A change reads the stored texts, runs a callback on them,
 * sorts and stores the result, and writes the locks last. No items are cached, so each read parses
 * its text again.
 */
import type { StorageAdapter } from '../database';
import { type Lock, noteFlags, parseLocks } from '../locks';
import { createOperationLock } from '../operationLock';
import { sortAssets, sortGuides, sortPlaylists, sortProviders, sortSeries } from '../ordering';
import type { LibrarySnapshot } from '../records';
import { buildKey, parseCollection, type StorageOptions, storageKeys } from './keys';

type CollectionName = keyof LibrarySnapshot;
/**
 * Sets which collections `withMutableState` writes, and in which order. A name left out here still
 * compiles, but changes to that collection would not be stored.
 */
const collectionNames = ['providers', 'playlists', 'assets', 'series', 'guides'] as const;

/**
 * The functions take names without the namespace and add it themselves. `adapter` is the bare
 * storage and takes whole keys.
 */
export interface MigrationContext extends Omit<StorageAdapter, 'kind' | 'capabilities'> {
  readonly adapter: StorageAdapter;
  readonly namespace: string;
}

/**
 * `toVersion` has to be above `fromVersion`, since the loop that runs the steps ends only when the
 * target version is reached.
 */
export interface Migration {
  readonly fromVersion: number;
  readonly toVersion: number;
  migrate(context: MigrationContext): Promise<void>;
}

export interface KeyValueLibraryOptions {
  readonly adapter: StorageAdapter;
  readonly storage?: Partial<StorageOptions>;
  readonly migrations?: readonly Migration[];
}

/** The functions that sort each collection before it is stored. */
const sorters: {
  /**
   * The mapped type demands a sorter for each collection, with the matching item type.
   */
  readonly [Name in CollectionName]: (items: LibrarySnapshot[Name]) => LibrarySnapshot[Name];
} = {
  providers: sortProviders,
  playlists: sortPlaylists,
  assets: sortAssets,
  series: sortSeries,
  guides: sortGuides,
};

/** Reads and writes the library's collections, such as providers and assets. Each is stored as one text. */
export function createLibraryState(
  adapter: StorageAdapter,
  storage: StorageOptions,
  migrations: readonly Migration[] = [],
) {
  const { runLocked, runRead } = createOperationLock();
  const keyOf = (name: string) => buildKey(storage.namespace, name);
  // Unset until the first call, then shared by all later ones, so the migration runs once for each
  // state object.
  let schemaReady: Promise<void> | undefined;

  // Missing or unreadable text gives an empty list. The cast checks nothing: items come back in
  // whatever shape they were stored.
  const read = async <Name extends CollectionName>(name: Name): Promise<LibrarySnapshot[Name]> =>
    parseCollection(await adapter.getItem(keyOf(storageKeys[name]))) as unknown as LibrarySnapshot[Name];

  const serialize = <Name extends CollectionName>(name: Name, items: LibrarySnapshot[Name]): string =>
    JSON.stringify(sorters[name](items));

  const readLocks = async () =>
    parseLocks(parseCollection<Lock | string>(await adapter.getItem(keyOf(storageKeys.lockedIds))));

  const writeLocks = (locks: readonly Lock[]) =>
    adapter.setItem(keyOf(storageKeys.lockedIds), JSON.stringify(locks));

  const readState = async (): Promise<LibrarySnapshot> => ({
    providers: await read('providers'),
    playlists: await read('playlists'),
    assets: await read('assets'),
    series: await read('series'),
    guides: await read('guides'),
  });

  const createMigrationContext = (): MigrationContext => ({
    adapter,
    namespace: storage.namespace,
    getItem: (key) => adapter.getItem(keyOf(key)),
    setItem: (key, value) => adapter.setItem(keyOf(key), value),
    removeItem: (key) => adapter.removeItem(keyOf(key)),
    listKeys: (prefix = '') => adapter.listKeys(keyOf(prefix)),
  });

  // Brings the stored data to the wanted version, one migration after another.
  async function migrateSchema(): Promise<void> {
    const key = keyOf(storageKeys.schemaVersion);
    // A missing, unreadable or negative version counts as 0. That skips the loop below, so such a
    // storage gets the current version without any migration.
    let version = Math.max(0, Number(await adapter.getItem(key)) || 0);
    if (version > storage.version) throw new Error('Storage schema is newer than this build supports.');
    while (version > 0 && version < storage.version) {
      const migration = migrations.find(({ fromVersion }) => fromVersion === version);
      if (!migration) throw new Error(`Missing storage migration from version ${version}.`);
      await migration.migrate(createMigrationContext());
      version = migration.toVersion;
    }
    // Stored only after the last step. If a step fails, the old version stays and a new state
    // object starts again from there, so migrations must bear being run twice.
    await adapter.setItem(key, String(storage.version));
  }

  // A failed check is kept as well, and every later call rejects with the same error. Callers
  // await this before they take the lock, as the migration runs under that lock too.
  const ensureSchemaReady = (): Promise<void> => {
    schemaReady ??= runLocked(migrateSchema);
    return schemaReady;
  };

  return {
    /** Waits for all writes that were called earlier, then reads one collection. */
    async withCollection<Name extends CollectionName, T>(
      name: Name,
      answer: (items: LibrarySnapshot[Name]) => T,
    ): Promise<T> {
      await ensureSchemaReady();
      return runRead(async () => answer(await read(name)));
    },

    async withState(): Promise<LibrarySnapshot> {
      await ensureSchemaReady();
      return runLocked(readState);
    },

    async listLocks(): Promise<Lock[]> {
      await ensureSchemaReady();
      return runRead(readLocks);
    },

    // The answer of `change` replaces the whole list of locks.
    async changeLocks(change: (locks: readonly Lock[]) => readonly Lock[]): Promise<void> {
      await ensureSchemaReady();
      await runLocked(async () => writeLocks(change(await readLocks())));
    },

    /** Changes any of the collections and writes them all back. */
    async withMutableState(
      change: (state: LibrarySnapshot, locks: readonly Lock[]) => LibrarySnapshot,
    ): Promise<void> {
      await ensureSchemaReady();
      await runLocked(async () => {
        // Read before the change, so that the callback can apply the locks to new records.
        const locks = await readLocks();
        const next = change(await readState(), locks);
        // Make all texts before the first one is stored, so that a missing collection throws an error before
        // anything is written.
        const texts = collectionNames.map((name) => [name, serialize(name, next[name])] as const);
        for (const [name, text] of texts) await adapter.setItem(keyOf(storageKeys[name]), text);
        // Providers and guides are left out: only these three kinds of records are noted in the
        // locks.
        const { playlists, assets, series } = next;
        await writeLocks(noteFlags(locks, [...playlists, ...assets, ...series]));
      });
    },

    // Does for one collection what `withMutableState` does for all, without parsing and rewriting
    // the others. The answer of `change` replaces the whole list, so an item it leaves out is
    // deleted.
    async withMutableCollection<Name extends CollectionName>(
      name: Name,
      change: (items: LibrarySnapshot[Name], locks: readonly Lock[]) => LibrarySnapshot[Name],
    ): Promise<void> {
      await ensureSchemaReady();
      await runLocked(async () => {
        const locks = await readLocks();
        const items = change(await read(name), locks);
        await adapter.setItem(keyOf(storageKeys[name]), serialize(name, items));
        await writeLocks(noteFlags(locks, items));
      });
    },
  };
}

export type LibraryState = ReturnType<typeof createLibraryState>;
