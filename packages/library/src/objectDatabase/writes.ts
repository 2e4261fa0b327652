import { requestToPromise, runTransaction } from '../indexedDb';
import { applyLocks, noteFlags } from '../locks';
import type { Lockable } from '../records';
import { readChunks } from './chunks';
import { changeLocks, readLocks } from './locks';
import { withNames } from './names';
import { readPrimaryKeysByIndex } from './reads';
import { objectStores, type RecordStoreName } from './schema';

/**
 * Runs a transaction that can write to the stores in `names` and to `meta`, the store that holds the locks of
 * the records and a copy of their names.
 */
export const runWrite = <T>(
  database: IDBDatabase,
  names: readonly RecordStoreName[],
  operation: (transaction: IDBTransaction) => Promise<T>,
): Promise<T> => runTransaction(database, [...names, objectStores.meta], 'readwrite', operation);

/**
 * The number of requests that are made at once. More of them would block the screen for longer than a frame.
 */
const batchSize = 50;

/**
 * Makes a request for each item, in batches. Each batch starts when the first request of the batch before it
 * is done, so the database always has work and the screen isn't blocked.
 */
async function issueInBatches<T, Result>(
  items: readonly T[],
  issue: (item: T) => IDBRequest<Result>,
): Promise<void> {
  for (let start = 0; start < items.length; start += batchSize) {
    const [first] = items.slice(start, start + batchSize).map(issue);
    if (first) await requestToPromise(first);
  }
}

export async function bulkPutRows<T extends Lockable>(
  store: IDBObjectStore,
  records: readonly T[],
  toRow: (record: T) => object,
): Promise<void> {
  if (records.length === 0) return;
  await changeLocks(store.transaction, (locks) => noteFlags(locks, records));
  await withNames(store, (note) =>
    issueInBatches(records, (record) => {
      const row = toRow(record);
      note(record.id, row);
      return store.put(row);
    }),
  );
}

/**
 * True if all records replace stored ones and keep their places in every index. If there are more than
 * `batchSize` records, returns false without checking them.
 */
export async function keepsPlaces<T extends { readonly id: string }>(
  store: IDBObjectStore,
  records: readonly T[],
  toRow: (record: T) => object,
): Promise<boolean> {
  if (records.length > batchSize) return false;
  const fields = [...store.indexNames].flatMap((name) => store.index(name).keyPath);
  const isInPlace = async (record: T) => {
    const row = toRow(record);
    const stored: object | undefined = await requestToPromise(store.get(record.id));
    return stored && fields.every((field) => Reflect.get(stored, field) === Reflect.get(row, field));
  };
  return (await Promise.all(records.map(isInPlace))).every(Boolean);
}

/** Returns the range from the lowest to the highest of the ids, which may be in any order. */
function createSpan(ids: readonly string[]): IDBKeyRange {
  let [first = ''] = ids;
  let last = first;
  for (const id of ids) {
    if (id < first) first = id;
    else if (id > last) last = id;
  }
  return IDBKeyRange.bound(first, last);
}

/**
 * Deletes the rows with these ids. In `keys`, the caller can pass a range that contains these rows and no
 * others, because one request then deletes them all.
 */
export async function deleteByIds(
  store: IDBObjectStore,
  ids: readonly string[],
  keys: readonly (string | IDBKeyRange)[] = ids,
): Promise<void> {
  if (ids.length === 0) return;
  await withNames(store, (note) => {
    for (const id of ids) note(id, null);
    return issueInBatches(keys, (key) => store.delete(key));
  });
}

/** Deletes many rows as one range if no other rows lie between them, which is three times as fast. */
async function deleteRows(store: IDBObjectStore, storedIds: readonly string[]): Promise<void> {
  const span = storedIds.length > batchSize ? createSpan(storedIds) : null;
  const isClosed = span && (await requestToPromise(store.count(span))) === storedIds.length;
  await deleteByIds(store, storedIds, isClosed ? [span] : storedIds);
}

export const deleteByIndex = async (index: IDBIndex, range: IDBKeyRange): Promise<void> =>
  deleteRows(index.objectStore, await readPrimaryKeysByIndex(index, range));

/**
 * Replaces the rows in the range by `records`, and resolves to the ids of the removed rows. Unchanged records
 * aren't written again, because writing is several times slower than reading.
 */
export async function replaceByIndex<T extends Lockable>(
  index: IDBIndex,
  range: IDBKeyRange,
  records: readonly T[],
  toRow: (record: T) => object,
): Promise<string[]> {
  // A person may have changed the locks since the provider was asked for the records.
  const locked = applyLocks(await readLocks(index.objectStore.transaction), records);
  const missing = new Map(locked.map((record) => [record.id, record]));
  const removed: string[] = [];
  for await (const rows of readChunks<{ id: string }>(index, range)) {
    for (const row of rows) {
      const record = missing.get(row.id);
      if (!record) removed.push(row.id);
      else if (JSON.stringify(toRow(record)) === JSON.stringify(row)) missing.delete(row.id);
    }
  }
  await deleteRows(index.objectStore, removed);
  await bulkPutRows(index.objectStore, [...missing.values()], toRow);
  return removed;
}
