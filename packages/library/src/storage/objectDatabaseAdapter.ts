import type { StorageAdapter } from '../database';
import { parseCollection } from '../keyValue/keys';
import {
  createObjectDatabaseKeyValueStore,
  type KeyValueStore,
  type KeyValueStoreOptions,
} from './keyValueStore';
import { createMemoryStorageAdapter } from './memoryAdapter';
import { listSmallStoreKeys } from './smallStoreAdapter';

export const defaultMigrationKey = '__qelvo_indexeddb_migrated__';
export const defaultMigrationPrefixes: readonly string[] = ['qelvo.'];

/**
 * When IndexedDB refuses an entry, the entry is stored in `fallbackAdapter`. A list of the keys of these
 * entries is stored there too, under `refusedKeysKey`.
 */
const refusedKeysKey = '__qelvo_refused_keys__';

interface MigrationOptions {
  /** The `localStorage` in which older versions kept their entries. They are copied from it once. */
  readonly migrationStorage?: Storage;
  readonly migrationPrefixes?: readonly string[];
  readonly migrationKey?: string;
}

export interface ObjectDatabaseAdapterOptions extends KeyValueStoreOptions, MigrationOptions {
  readonly fallbackAdapter?: StorageAdapter;
  readonly store?: KeyValueStore;
}

/**
 * Copies the entries of `migrationStorage` that the store doesn't have yet. Throws an error when the store
 * can't be used.
 */
async function initializeStore(store: KeyValueStore, options: MigrationOptions): Promise<void> {
  const { migrationStorage, migrationKey = defaultMigrationKey } = options;
  const prefixes = options.migrationPrefixes ?? defaultMigrationPrefixes;
  const copiedAt = await store.get(migrationKey);
  if (copiedAt || !migrationStorage || prefixes.length === 0) return;

  for (const key of listSmallStoreKeys(migrationStorage)) {
    if (!prefixes.some((prefix) => key.startsWith(prefix))) continue;
    const value = migrationStorage.getItem(key);
    if (value !== null && (await store.get(key)) === null) await store.set(key, value);
  }
  await store.set(migrationKey, new Date().toISOString());
}

/** Loads the keys whose last write failed in the store. Their current values are in the fallback. */
async function loadRefusedKeys(fallback: StorageAdapter) {
  const keys = new Set<string>(parseCollection(await fallback.getItem(refusedKeysKey)));
  const save = () => fallback.setItem(refusedKeysKey, JSON.stringify([...keys]));
  return {
    has: (key: string) => keys.has(key),
    list: () => [...keys],
    async add(key: string): Promise<void> {
      if (keys.has(key)) return;
      keys.add(key);
      await save();
    },
    async remove(key: string): Promise<void> {
      if (keys.delete(key)) await save();
    },
  };
}

/**
 * Stores texts in IndexedDB. `fallbackAdapter` takes those that IndexedDB refuses, or all texts if IndexedDB
 * can't be opened.
 */
export function createObjectDatabaseStorageAdapter(
  options: ObjectDatabaseAdapterOptions = {},
): StorageAdapter {
  const fallback = options.fallbackAdapter ?? createMemoryStorageAdapter();
  const store = options.store ?? createObjectDatabaseKeyValueStore(options);
  /** Resolves to null if the store can't be used. The fallback then does all the work until the app ends. */
  const refusedKeys = initializeStore(store, options).then(
    () => loadRefusedKeys(fallback),
    () => null,
  );

  async function write(
    key: string,
    operation: (target: Pick<StorageAdapter, 'setItem' | 'removeItem'>) => Promise<void>,
  ) {
    const refused = await refusedKeys;
    if (!refused) return operation(fallback);
    try {
      await operation({ setItem: store.set, removeItem: store.remove });
    } catch {
      await operation(fallback);
      return refused.add(key);
    }
    return refused.remove(key);
  }

  return {
    kind: 'object-database',
    capabilities: { persistent: true, supportsEnumeration: true, suitedFor2018TvBaseline: true },
    async getItem(key) {
      const refused = await refusedKeys;
      if (!refused) return fallback.getItem(key);
      try {
        const value = await store.get(key);
        // `refused` is checked after `store.get`, because a write of the same key can fail while `store.get`
        // runs.
        if (!refused.has(key)) return value;
      } catch {
        // The last line of this function reads the value from the fallback.
      }
      return fallback.getItem(key);
    },
    setItem: (key, value) => write(key, (target) => target.setItem(key, value)),
    removeItem: (key) => write(key, (target) => target.removeItem(key)),
    async listKeys(prefix) {
      const refused = await refusedKeys;
      const fallbackKeys = () => fallback.listKeys(prefix);
      if (!refused) return fallbackKeys();
      try {
        const keys = await store.listKeys(prefix);
        if (refused.list().length === 0) return keys;
        const kept = new Set(await fallbackKeys());
        return [...keys.filter((key) => !refused.has(key)), ...refused.list().filter((key) => kept.has(key))];
      } catch {
        return fallbackKeys();
      }
    },
  };
}
