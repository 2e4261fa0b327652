import type { StorageAdapter } from '../database';
import { requestToPromise, runTransaction } from '../indexedDb';
import { buildKey, parseCollection, type StorageOptions } from '../keyValue/keys';
import type { LibrarySnapshot } from '../records';
import { objectStores, recordStores } from './schema';
import { clearAndImportSnapshot } from './snapshot';

export const metaKeys = {
  initializedAt: 'initialized-at',
  schemaVersion: 'schema-version',
  jsonImportedAt: 'json-imported-at',
} as const;

async function readMetaValue(database: IDBDatabase, key: string): Promise<string | null> {
  const row: { value: string } | undefined = await runTransaction(
    database,
    [objectStores.meta],
    'readonly',
    (transaction) => requestToPromise(transaction.objectStore(objectStores.meta).get(key)),
  );
  return row?.value ?? null;
}

const writeMetaValue = (transaction: IDBTransaction, key: string, value: string) =>
  requestToPromise(transaction.objectStore(objectStores.meta).put({ key, value }));

const readCollectionCounts = (database: IDBDatabase): Promise<number[]> =>
  runTransaction(database, recordStores, 'readonly', (transaction) =>
    Promise.all(recordStores.map((name) => requestToPromise(transaction.objectStore(name).count()))),
  );

/** Reads the library that `adapter` holds as JSON. It is stored there when IndexedDB can't be used. */
export async function readLegacySnapshot(
  adapter: StorageAdapter,
  namespace: string,
): Promise<LibrarySnapshot> {
  const read = async <T>(name: keyof LibrarySnapshot): Promise<T[]> =>
    parseCollection(await adapter.getItem(buildKey(namespace, name)));
  return {
    providers: await read('providers'),
    playlists: await read('playlists'),
    assets: await read('assets'),
    series: await read('series'),
    guides: await read('guides'),
  };
}

/**
 * Copies the JSON library of `adapter` into IndexedDB. Does this only once, and only if IndexedDB has no
 * records.
 */
export async function bootstrapIfNeeded(
  database: IDBDatabase,
  { adapter, storage }: { readonly adapter: StorageAdapter; readonly storage: StorageOptions },
): Promise<void> {
  if (await readMetaValue(database, metaKeys.initializedAt)) return;
  const legacy = await readLegacySnapshot(adapter, storage.namespace);
  const hasLegacyData = recordStores.some((name) => legacy[name].length > 0);
  const isEmpty = (await readCollectionCounts(database)).every((count) => count === 0);
  if (isEmpty && hasLegacyData) await clearAndImportSnapshot(database, legacy);

  const now = new Date().toISOString();
  await runTransaction(database, [objectStores.meta], 'readwrite', async (transaction) => {
    await writeMetaValue(transaction, metaKeys.initializedAt, now);
    await writeMetaValue(transaction, metaKeys.schemaVersion, String(storage.version));
    if (hasLegacyData) await writeMetaValue(transaction, metaKeys.jsonImportedAt, now);
  });
}
