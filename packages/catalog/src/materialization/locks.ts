import { type LibraryDatabase, type Lockable, listLockedIds } from '@qelvo/library';

/**
 * The fetched records, each with the lock that its id has. Providers know nothing of parental locks: without this,
 * updating a catalogue would unlock it without the PIN.
 */
export const createLockKeeper =
  (database: LibraryDatabase) =>
  async <Item extends Lockable>(fetched: readonly Item[]): Promise<Item[]> => {
    const lockedIds = listLockedIds(await database.listLocks());
    return fetched.map((item) => {
      const isProtected = lockedIds.has(item.id);
      return isProtected === item.isProtected ? item : { ...item, isProtected };
    });
  };
