import { requestToPromise } from '../indexed-db';
import { readPrimaryKeysByIndex } from './reads';

/** Keeps one turn of the event loop under a frame or two, whatever the length of the list. */
const batchSize = 100;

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

export const bulkPutRows = <T>(store: IDBObjectStore, records: readonly T[], toRow: (record: T) => unknown) =>
  issueInBatches(records, (record) => store.put(toRow(record)));

const deleteRows = (store: IDBObjectStore, ids: readonly string[]) =>
  issueInBatches(ids, (id) => store.delete(id));

export const deleteByIndex = async (index: IDBIndex, range: IDBKeyRange): Promise<void> =>
  deleteRows(index.objectStore, await readPrimaryKeysByIndex(index, range));

/** Leaves just the given records in the range; resolves with the ids that had to go. */
export async function replaceByIndex<T extends { readonly id: string }>(
  index: IDBIndex,
  range: IDBKeyRange,
  records: readonly T[],
  toRow: (record: T) => unknown,
): Promise<string[]> {
  const kept = new Set(records.map(({ id }) => id));
  const removed = (await readPrimaryKeysByIndex(index, range)).filter((id) => !kept.has(id));
  await deleteRows(index.objectStore, removed);
  await bulkPutRows(index.objectStore, records, toRow);
  return removed;
}
