import { applyLocks, type LibraryDatabase, type Lock, type Lockable, resolveTitleId } from '@qelvo/library';
import { listTitleIds } from '../foundations/identifiers';
import { runInSlices } from '../foundations/slices';

/** Returns the records of titles that are locked in any playlist. */
function* pickLockedTitles<Item extends Lockable>(locks: readonly Lock[], fetched: readonly Item[]) {
  const titleIds = new Set(locks.map(({ id }) => resolveTitleId(id)));
  const picked: Item[] = [];
  for (const item of titleIds.size > 0 ? fetched : []) {
    if (titleIds.has(resolveTitleId(item.id))) picked.push(item);
    yield;
  }
  return picked;
}

/**
 * The record of an Xtream server's title gets another id when the server adds the title to a second category,
 * or leaves it in only one: see `buildCategoryEnding`. This function moves the locks to the new ids, so that
 * the title stays locked in the playlist where the person has locked it. A title that is in only one playlist
 * takes its lock along to another.
 */
const followTitles = (locks: readonly Lock[], fetched: readonly Lockable[]): readonly Lock[] => {
  const next = new Map(locks.map((lock) => [lock.id, lock]));
  let isChanged = false;
  const put = (lock: Lock) => {
    next.set(lock.id, lock);
    isChanged = true;
  };
  for (const { id, playlistId } of fetched) {
    const own = next.get(id);
    const [, idBefore] = listTitleIds(id, own?.playlistId);
    if (own && idBefore && own.playlistId !== playlistId) {
      // The title may come back to its earlier playlist. As `id` is among the `earlierIds`, unlocking the title
      // also ends this lock.
      put({ ...own, id: idBefore, earlierIds: [id] });
      put({ ...own, playlistId });
    }
    const other = next.get(listTitleIds(id, playlistId).find((each) => each !== id) ?? '');
    if (!other) continue;
    if (other.playlistId === playlistId) {
      next.delete(other.id);
      put(next.get(id) ?? { ...other, id });
    } else if (!other.playlistId && !next.has(id)) {
      // An older version has noted no playlist, so the title is locked in all.
      put({ ...other, id, playlistId, earlierIds: [other.id] });
    }
  }
  return isChanged ? [...next.values()] : locks;
};

/**
 * Sets `isProtected` on fetched records as the library's locks say. Providers know nothing of parental locks,
 * so updating a catalogue would otherwise unlock it without the PIN.
 */
export const createLockKeeper =
  (database: LibraryDatabase) =>
  async <Item extends Lockable>(fetched: readonly Item[]): Promise<Item[]> => {
    const locks = await database.listLocks();
    const titles = await runInSlices(pickLockedTitles(locks, fetched));
    const next = followTitles(locks, titles);
    if (next !== locks) await database.changeLocks((current) => followTitles(current, titles));
    return applyLocks(next, fetched);
  };
