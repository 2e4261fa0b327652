import { type LibraryDatabase, type Lockable, listLockMarks } from '@qelvo/library';

/**
 * The fetched records, each with the lock that its stored record has, or had when it was removed or went by another
 * id. Providers know nothing of parental locks: without this, updating a catalogue would unlock it without the PIN.
 */
export const createLockKeeper =
  (database: LibraryDatabase) =>
  async <Item extends Lockable>(fetched: readonly Item[]): Promise<Item[]> => {
    const lockedIds = new Set(await database.listLockedIds());
    return fetched.map((item) => {
      const isProtected =
        lockedIds.size > 0 && [item.id, ...listLockMarks(item)].some((id) => lockedIds.has(id));
      return isProtected === item.isProtected ? item : { ...item, isProtected };
    });
  };
