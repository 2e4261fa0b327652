import type { LibraryDatabase } from '../database';
import { resolveProviderIdFromSeriesIdentifier } from '../favorites/copies';
import { type Lock, listLockedIds, listLocksOf, listSourceIds } from '../locks';
import type { Asset, Series } from '../records';

type Id = string | null | undefined;

interface Collection<Item> {
  getById(id: string): Promise<Item | null>;
  listByPlaylist(playlistId: string): Promise<Item[]>;
  upsertMany(records: readonly Item[]): Promise<void>;
}

const recordsAtOnce = 500;

/**
 * Locks or unlocks the records, and returns the ids that the collection doesn't have. Each record is read
 * right before it is written, because the catalogue may have changed it in the meantime.
 */
async function writeFlags<Item extends { readonly isProtected: boolean }>(
  { getById, upsertMany }: Omit<Collection<Item>, 'listByPlaylist'>,
  ids: readonly string[],
  isProtected: boolean,
) {
  const missing: string[] = [];
  for (let start = 0; start < ids.length; start += recordsAtOnce) {
    const some = ids.slice(start, start + recordsAtOnce);
    const found = await Promise.all(some.map(getById));
    missing.push(...some.filter((_, index) => !found[index]));
    const changed = found.flatMap((item) => (item && item.isProtected !== isProtected ? [item] : []));
    if (changed.length > 0) await upsertMany(changed.map((item) => ({ ...item, isProtected })));
  }
  return missing;
}

/** Locks or unlocks records. Unlocking a playlist also unlocks its items. */
export async function setProtection(database: LibraryDatabase, ids: readonly string[], isProtected: boolean) {
  const ended = isProtected ? [] : listLocksOf(await database.listLocks(), ids).map(({ id }) => id);
  const changed = [...new Set([...ids, ...ended])];
  const noAssets = await writeFlags(database.assets, changed, isProtected);
  const noItems = await writeFlags(database.series, noAssets, isProtected);
  await writeFlags(database.playlists, noItems, isProtected);
  // A removed record keeps its lock, because a refresh can bring the record back. Unlocking must end this
  // lock too.
  if (!isProtected) await database.changeLocks((locks) => locks.filter(({ id }) => !ended.includes(id)));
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
  const lockedIds = listLockedIds(locks);
  async function lockCovered<Item extends Asset | Series>(collection: Collection<Item>, playlistId: string) {
    const covered = (await collection.listByPlaylist(playlistId)).flatMap((item) => {
      if (listSourceIds(item).some((id) => lockedIds.has(id))) {
        return { ...item, isProtected: true, hasOwnLock: true };
      }
      return lockedIds.has(playlistId) ? { ...item, isProtected: true } : [];
    });
    await collection.upsertMany(covered);
  }
  const own = await database.playlists.listByProviderAndType(null);
  for (const { id } of [...own, ...locks.filter(({ playlistId }) => !playlistId)]) {
    await lockCovered(database.series, id);
    await lockCovered(database.assets, id);
  }
}
