/*
 * Keeps each lock as a row of the meta store, under a prefix and the lock's id. Both functions
 * work in the caller's transaction, which must include that store, and `changeLocks` writes only
 * the differences.
 */
import { requestToPromise } from '../indexedDb';
import { type Lock, parseLocks } from '../locks';
import { objectStores } from './schema';

const keyPrefix = 'locked:';

const createLocksRange = () => IDBKeyRange.bound(keyPrefix, `${keyPrefix}\uffff`);

const openLocks = (transaction: IDBTransaction) => transaction.objectStore(objectStores.meta);

/**
 * Parental locks are stored apart from the records, because a search for locked records in 100,000 rows takes
 * long.
 */
export async function readLocks(transaction: IDBTransaction): Promise<Lock[]> {
  const rows: { key: string; value: Lock | '' }[] = await requestToPromise(
    openLocks(transaction).getAll(createLocksRange()),
  );
  // A row with an empty value still counts as a lock: the key 'locked:p1' then yields 'p1'.
  return parseLocks(rows.map(({ key, value }) => value || key.slice(keyPrefix.length)));
}

export async function changeLocks(
  transaction: IDBTransaction,
  change: (locks: readonly Lock[]) => readonly Lock[],
): Promise<void> {
  const locks = await readLocks(transaction);
  const next = change(locks);
  const [before, after] = [new Set(locks), new Set(next)];
  // Locks are compared by identity, so a new object with an old id is both deleted and put. The
  // deletions must therefore come first.
  for (const lock of locks) if (!after.has(lock)) openLocks(transaction).delete(keyPrefix + lock.id);
  for (const lock of next) {
    if (!before.has(lock)) openLocks(transaction).put({ key: keyPrefix + lock.id, value: lock });
  }
}
