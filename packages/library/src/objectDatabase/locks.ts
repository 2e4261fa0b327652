import { requestToPromise } from '../indexedDb';
import { resolveLockChanges } from '../lockMarks';
import type { Lockable } from '../records';
import { objectStores } from './schema';

const keyPrefix = 'locked:';

const createLocksRange = () => IDBKeyRange.bound(keyPrefix, `${keyPrefix}\uffff`);

const openLocks = (transaction: IDBTransaction) => transaction.objectStore(objectStores.meta);

export async function readLockedIds(transaction: IDBTransaction): Promise<string[]> {
  const keys = await requestToPromise(openLocks(transaction).getAllKeys(createLocksRange()));
  return keys.map((key) => String(key).slice(keyPrefix.length));
}

/**
 * Notes which of the records are locked. Nobody could find a handful of locks among 100,000 rows in time, and a
 * lock outlives its record: a provider's records go and come back.
 */
export async function noteLocks(transaction: IDBTransaction, records: readonly Lockable[]): Promise<void> {
  const lockedIds = new Set(await readLockedIds(transaction));
  for (const [id, isProtected] of resolveLockChanges(lockedIds, records)) {
    if (isProtected) openLocks(transaction).put({ key: keyPrefix + id, value: '' });
    else openLocks(transaction).delete(keyPrefix + id);
  }
}

export const forgetLocks = (transaction: IDBTransaction): void => {
  openLocks(transaction).delete(createLocksRange());
};
