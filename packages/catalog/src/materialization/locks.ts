import { applyLocks, type LibraryDatabase, type Lockable } from '@qelvo/library';

/**
 * Sets `isProtected` on fetched records as the library's locks say. Providers know nothing of parental locks,
 * so updating a catalogue would otherwise unlock it without the PIN.
 */
export const createLockKeeper =
  (database: LibraryDatabase) =>
  async <Item extends Lockable>(fetched: readonly Item[]): Promise<Item[]> =>
    applyLocks(await database.listLocks(), fetched);
