import type { LibraryDatabase } from '../database';
import { resolveProviderIdFromSeriesIdentifier } from '../favorites/copies';
import { createItemStore } from '../itemStore';
import { createLockTest, type Lock, listLocksOf, listSourceIds } from '../locks';
import type { Asset, CatalogItem, Series } from '../records';
import { createTitleTest, resolveTitleId } from '../titleIds';

type Id = string | null | undefined;

interface Collection<Item> {
  listByPlaylist(playlistId: string): Promise<Item[]>;
  upsertMany(records: readonly Item[]): Promise<void>;
}

const recordsAtOnce = 500;

/**
 * Returns the ids of what is unlocked together with these records, such as the items of a playlist. A title that
 * is now only in other playlists stays locked.
 */
async function listCovered(database: LibraryDatabase, ids: readonly string[]) {
  const isGiven = createTitleTest(ids);
  const lockedIds = listLocksOf(await database.listLocks(), ids).map(({ id }) => id);
  const covered = lockedIds.filter((id) => !isGiven(id));
  const storedIds = new Set((await createItemStore(database).readTitles(covered)).map(({ id }) => id));
  const isStored = createTitleTest(storedIds);
  return covered.filter((id) => storedIds.has(id) || !isStored(id));
}

/**
 * Locks or unlocks playlists, or titles in all their playlists. Unlocking a playlist also unlocks its items.
 * Returns the titles.
 */
export async function setProtection(database: LibraryDatabase, ids: readonly string[], isProtected: boolean) {
  const { playlists } = database;
  const items = createItemStore(database);
  const changed = isProtected ? ids : ids.concat(await listCovered(database, ids));
  const setFlag = <Item extends { readonly isProtected: boolean }>(records: readonly (Item | null)[]) =>
    records.flatMap((record) =>
      record && record.isProtected !== isProtected ? { ...record, isProtected } : [],
    );

  const titles: CatalogItem[] = [];
  // Each record is read right before it is written, because the catalogue may have changed it in the meantime.
  for (let start = 0; start < changed.length; start += recordsAtOnce) {
    const some = changed.slice(start, start + recordsAtOnce);
    const found = await items.readTitles(some);
    await items.write(setFlag(found));
    titles.push(...found);
    const isTitle = createTitleTest(found.map(({ id }) => id));
    await playlists.upsertMany(
      setFlag(await Promise.all(some.filter((id) => !isTitle(id)).map(playlists.getById))),
    );
  }
  // A removed record keeps its lock, because a refresh can bring the record back. Unlocking must end this
  // lock too.
  const isChanged = createTitleTest(changed);
  if (!isProtected) await database.changeLocks((locks) => locks.filter(({ id }) => !isChanged(id)));
  return titles;
}

/**
 * When a locked playlist or item is deleted, its items and copies can stay in the library. This function
 * gives each of them a lock of its own, which a person can remove later.
 */
export async function leaveLocks(database: LibraryDatabase, deletedIds: readonly string[]) {
  const deleted = new Set<Id>(deletedIds);
  const isOfDeleted = ({ id }: Lock) =>
    deleted.has(id) || deleted.has(resolveProviderIdFromSeriesIdentifier(id));
  const locks = (await database.listLocks()).filter(isOfDeleted);
  if (locks.length === 0) return;
  const isLocked = createLockTest(locks);
  async function lockCovered<Item extends Asset | Series>(collection: Collection<Item>, playlistId: string) {
    const covered = (await collection.listByPlaylist(playlistId)).flatMap((item) => {
      if (listSourceIds(item).some(isLocked)) {
        return { ...item, isProtected: true, hasOwnLock: true };
      }
      // Locking a title that other playlists have too would lock it there as well.
      const isShared = item.id !== resolveTitleId(item.id);
      return isLocked(playlistId) && !isShared ? { ...item, isProtected: true } : [];
    });
    await collection.upsertMany(covered);
  }
  const own = await database.playlists.listByProviderAndType(null);
  for (const { id } of [...own, ...locks.filter(({ playlistId }) => !playlistId)]) {
    await lockCovered(database.series, id);
    await lockCovered(database.assets, id);
  }
}
