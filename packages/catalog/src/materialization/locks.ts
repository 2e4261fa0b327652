import { handOnLocks, type LibraryDatabase, type Lock, type Lockable, listLockedIds } from '@qelvo/library';
import { buildCategoryEnding, resolveTitleId } from '../foundations/identifiers';

/** Returns the id that a title's record has in this playlist when another category is the title's first. */
const buildIdIn = (playlistId: string | null | undefined, titleId: string) => {
  const category = /^xtream:.+:playlist:(\d+)$/.exec(playlistId ?? '')?.[1];
  return category === undefined ? undefined : titleId + buildCategoryEnding(Number(category));
};

/**
 * When an Xtream server changes the categories of a title, the title's records may get other ids: see
 * `buildCategoryEnding`. This function moves the locks to the new ids, so that the title stays locked in the
 * playlist where the person has locked it.
 */
const followTitles = (locks: readonly Lock[], fetched: readonly Lockable[]): readonly Lock[] => {
  const locksById = new Map(locks.map((lock) => [lock.id, lock]));
  const titleIds = new Set(locks.map(({ id }) => resolveTitleId(id)));
  let next = locks;
  for (const item of fetched) {
    if (!titleIds.has(item.id)) continue;
    const idBefore = buildIdIn(item.playlistId, item.id);
    if (idBefore && locksById.has(idBefore)) next = handOnLocks(next, [idBefore], [item]);
    const playlistBefore = locksById.get(item.id)?.playlistId;
    const idNow = playlistBefore !== item.playlistId && buildIdIn(playlistBefore, item.id);
    if (idNow) next = handOnLocks(next, [], [{ ...item, id: idNow, playlistId: playlistBefore }]);
  }
  return next;
};

/**
 * Sets `isProtected` on fetched records as the library's locks say. Providers know nothing of parental locks,
 * so updating a catalogue would otherwise unlock it without the PIN.
 */
export const createLockKeeper =
  (database: LibraryDatabase) =>
  async <Item extends Lockable>(fetched: readonly Item[]): Promise<Item[]> => {
    const locks = await database.listLocks();
    const next = followTitles(locks, fetched);
    if (next !== locks) await database.changeLocks((current) => followTitles(current, fetched));
    const lockedIds = listLockedIds(next);
    return fetched.map((item) => {
      const isProtected = lockedIds.has(item.id);
      return isProtected === item.isProtected ? item : { ...item, isProtected };
    });
  };
