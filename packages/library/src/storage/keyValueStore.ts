/*
 * Wraps one IndexedDB object store as an asynchronous map from text to text. Each method passes a
 * single request to `runRequest`, which opens the database on first use and runs the request in a
 * transaction of its own. Later calls share the same connection.
 */
import { openDatabase, requestToPromise, runTransaction } from '../indexedDb';

export const defaultDatabaseName = 'qelvo-storage';
export const defaultStoreName = 'key-value';

export interface KeyValueStoreOptions {
  readonly factory?: IDBFactory;
  readonly databaseName?: string;
  readonly storeName?: string;
  readonly onDataLoss?: () => void;
}

export interface KeyValueStore {
  get(key: string): Promise<string | null>;
  set(key: string, value: string): Promise<void>;
  remove(key: string): Promise<void>;
  listKeys(prefix?: string): Promise<string[]>;
}

/**
 * Stores texts in IndexedDB. The first operation opens the database; if that fails, all later operations fail
 * too.
 */
export function createObjectDatabaseKeyValueStore(options: KeyValueStoreOptions = {}): KeyValueStore {
  const { factory, databaseName = defaultDatabaseName, storeName = defaultStoreName, onDataLoss } = options;
  // Holds the promise rather than the database, so calls that arrive while the database is still
  // opening share one attempt.
  let opening: Promise<IDBDatabase> | undefined;

  async function runRequest<T>(
    mode: 'readonly' | 'readwrite',
    request: (store: IDBObjectStore) => IDBRequest<T>,
  ): Promise<T> {
    opening ??= openDatabase({ factory, name: databaseName, version: 1, onDataLoss }, (database) => {
      if (!database.objectStoreNames.contains(storeName)) database.createObjectStore(storeName);
    });
    return runTransaction(await opening, [storeName], mode, (transaction) =>
      requestToPromise(request(transaction.objectStore(storeName))),
    );
  }

  return {
    // IndexedDB gives undefined for a missing key. `??` turns that into null but keeps a stored
    // empty text.
    get: async (key) => (await runRequest('readonly', (store) => store.get(key))) ?? null,
    set: async (key, value) => {
      await runRequest('readwrite', (store) => store.put(value, key));
    },
    remove: (key) => runRequest('readwrite', (store) => store.delete(key)),
    // Loads all keys and filters them here, so the cost grows with the whole store, not with the
    // matches.
    listKeys: async (prefix = '') =>
      (await runRequest('readonly', (store) => store.getAllKeys()))
        .map(String)
        .filter((key) => key.startsWith(prefix)),
  };
}
