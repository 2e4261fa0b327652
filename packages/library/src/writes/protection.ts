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
 * Locks or unlocks playlists, or titles in all their playlists. Unlocking a playlist also unlocks its items.
 * Returns the titles.
 */
export async function setProtection(database: LibraryDatabase, ids: readonly string[], isProtected: boolean) {
  const { playlists } = database;
  const items = createItemStore(database);
  const isGiven = createTitleTest(ids);
  const ended = isProtected ? [] : listLocksOf(await database.listLocks(), ids);
  const all = ids.concat(ended.flatMap(({ id }) => (isGiven(id) ? [] : id)));
  const setFlag = <Item extends { readonly isProtected: boolean }>(records: readonly (Item | null)[]) =>
    records.flatMap((record) =>
      record && record.isProtected !== isProtected ? { ...record, isProtected } : [],
    );

  const titles: CatalogItem[] = [];
  const changed: string[] = [];
  // Each record is read right before it is written, because the catalogue may have changed it in the meantime.
  for (let start = 0; start < all.length; start += recordsAtOnce) {
    const some = all.slice(start, start + recordsAtOnce);
    const stored = await items.readTitles(some);
    const storedIds = new Set(stored.map(({ id }) => id));
    const isStored = createTitleTest(storedIds);
    // A covered title that has left the unlocked playlist stays locked in its others.
    const chosen = some.filter((id) => isGiven(id) || storedIds.has(id) || !isStored(id));
    const isChosen = createTitleTest(chosen);
    const found = stored.filter(({ id }) => isChosen(id));
    await items.write(setFlag(found));
    const others = chosen.filter((id) => !isStored(id));
    await playlists.upsertMany(setFlag(await Promise.all(others.map(playlists.getById))));
    titles.push(...found);
    changed.push(...chosen);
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
