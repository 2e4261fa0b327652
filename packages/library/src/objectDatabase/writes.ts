import { requestToPromise, runTransaction } from '../indexedDb';
import { noteFlags } from '../locks';
import type { Lockable } from '../records';
import { readChunks } from './chunks';
import { changeLocks } from './locks';
import { withNames } from './names';
import { readPrimaryKeysByIndex } from './reads';
import { objectStores, type RecordStoreName } from './schema';

/** One transaction that writes to the named stores, and to the notes about their records. */
export const runWrite = <T>(
  database: IDBDatabase,
  names: readonly RecordStoreName[],
  operation: (transaction: IDBTransaction) => Promise<T>,
): Promise<T> => runTransaction(database, [...names, objectStores.meta], 'readwrite', operation);

/** Keeps one turn of the event loop within a frame, whatever the length of the list. */
const batchSize = 50;

/**
 * Issues a request for each item without awaiting each. The next batch follows when the first request of this
 * one is done: the database always has work queued, and the screen stays alive.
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

/** Whether the records, if they are few, replace stored ones without a change in the order of any index. */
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

/** All keys from the first to the last, whatever the order of the list. */
function createSpan(ids: readonly string[]): IDBKeyRange {
  let [first = ''] = ids;
  let last = first;
  for (const id of ids) {
    if (id < first) first = id;
    else if (id > last) last = id;
  }
  return IDBKeyRange.bound(first, last);
}

/** `keys` says the same as `ids`, perhaps in fewer words. */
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

/** Many rows that have no others between them, as those of one provider, go at once: that is three times as fast. */
async function deleteRows(store: IDBObjectStore, storedIds: readonly string[]): Promise<void> {
  const span = storedIds.length > batchSize ? createSpan(storedIds) : null;
  const isClosed = span && (await requestToPromise(store.count(span))) === storedIds.length;
  await deleteByIds(store, storedIds, isClosed ? [span] : storedIds);
}

export const deleteByIndex = async (index: IDBIndex, range: IDBKeyRange): Promise<void> =>
  deleteRows(index.objectStore, await readPrimaryKeysByIndex(index, range));

/**
 * Leaves just the given records in the range; resolves with the ids that had to go. Records that stand there
 * already aren't written again: reading is several times as fast, and most of a catalogue stays as it is.
 */
export async function replaceByIndex<T extends Lockable>(
  index: IDBIndex,
  range: IDBKeyRange,
  records: readonly T[],
  toRow: (record: T) => object,
): Promise<string[]> {
  const missing = new Map(records.map((record) => [record.id, record]));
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
