import {
  type Asset,
  isSeriesRecord,
  appLibraryDatabase as library,
  type SavedReference,
  type Series,
} from '@qelvo/library';
import type { AppRoute } from '../contracts';
import { listHoldersById, listItemHolders, listReferenceHolders } from './lockHolders';
import { isTracedToLock } from './strays';

// A lock covers what lies below it: a playlist's its series and items, a series' its episodes, an item's its copies.

type Id = string | null | undefined;

/** The library keeps the locks of absent records too: history, downloads and copies still lead to them. */
async function isAnyLocked(ids: readonly Id[]): Promise<boolean> {
  const wanted = new Set(ids);
  const lockedIds = await library.listLockedIds();
  return (
    lockedIds.some((id) => wanted.has(id)) ||
    isTracedToLock(
      ids.flatMap((id) => id ?? []),
      lockedIds,
    )
  );
}

export async function isPlaylistProtectedById(id: Id): Promise<boolean> {
  const playlist = id ? await library.playlists.getById(id) : null;
  return playlist ? Boolean(playlist.isProtected) : isAnyLocked([id]);
}

export const isCatalogItemProtected = async (item: Asset | Series | null): Promise<boolean> =>
  item !== null && (item.isProtected || isAnyLocked(await listItemHolders(item)));

export const isReferenceProtected = async (reference: SavedReference | null): Promise<boolean> =>
  reference !== null && isAnyLocked(await listReferenceHolders(reference));

/** For the film or series that an address names. */
export const isAddressProtected = async ({ assetId, playlistId }: AppRoute): Promise<boolean> =>
  isAnyLocked([
    playlistId,
    ...(await listHoldersById(assetId, 'assets')),
    ...(await listHoldersById(assetId, 'series')),
  ]);

interface Lockable {
  readonly id: string;
  readonly isProtected: boolean;
}
interface LockableCollection<Item extends Lockable> {
  getById(id: string): Promise<Item | null>;
  upsertMany(records: readonly Item[]): Promise<void>;
}

/** Writes the records whose lock changes, and counts them. */
async function writeProtection<Item extends Lockable>(
  collection: LockableCollection<Item>,
  items: readonly Item[],
  isProtected: boolean,
): Promise<number> {
  const changed = items.filter((item) => item.isProtected !== isProtected);
  if (changed.length > 0) await collection.upsertMany(changed.map((item) => ({ ...item, isProtected })));
  return changed.length;
}

/** Locks or unlocks everything in the playlist, one by one. */
export async function setPlaylistChildrenProtection(
  id: string,
  isProtected: boolean,
  { series, assets } = library,
): Promise<boolean> {
  const changedSeries = await writeProtection(series, await series.listByPlaylist(id), isProtected);
  const changedAssets = await writeProtection(assets, await assets.listByPlaylist(id), isProtected);
  return changedSeries + changedAssets > 0;
}

async function countChanges<T>(targets: Iterable<T>, change: (target: T) => Promise<boolean>) {
  let count = 0;
  for (const target of targets) if (await change(target)) count += 1;
  return count;
}

/**
 * Resolves with the number of playlists that changed, or whose items did: unlocking a playlist also unlocks what
 * was locked in it one by one.
 */
export const setPlaylistsProtection = (ids: readonly string[], isProtected: boolean, database = library) =>
  countChanges(new Set(ids.filter(Boolean)), async (id) => {
    const playlist = await database.playlists.getById(id);
    if (!playlist) return false;
    const written = await writeProtection(database.playlists, [playlist], isProtected);
    const hasChangedChild = !isProtected && (await setPlaylistChildrenProtection(id, false, database));
    return written > 0 || hasChangedChild;
  });

/** Takes records that have just been read, for they are written back whole. A series takes its episodes with it. */
export async function setCatalogItemsProtection(
  items: readonly (Asset | Series)[],
  isProtected: boolean,
  database = library,
): Promise<void> {
  const series = items.filter(isSeriesRecord);
  const assets = items.filter((item): item is Asset => !isSeriesRecord(item));
  for (const { id } of series) assets.push(...(await database.assets.listEpisodesBySeries(id)));
  await writeProtection(database.series, series, isProtected);
  await writeProtection(database.assets, assets, isProtected);
}

const unlockBatchSize = 500;

/** Resolves with how many records of each kind were unlocked. */
export async function clearAllProtectionFlags() {
  const lockedIds = await library.listLockedIds();
  async function clear<Item extends Lockable>(collection: LockableCollection<Item>) {
    let count = 0;
    for (let start = 0; start < lockedIds.length; start += unlockBatchSize) {
      const ids = lockedIds.slice(start, start + unlockBatchSize);
      const found = await Promise.all(ids.map((id) => collection.getById(id)));
      count += await writeProtection(
        collection,
        found.flatMap((item) => item ?? []),
        false,
      );
    }
    return count;
  }
  const counts = {
    playlists: await clear(library.playlists),
    series: await clear(library.series),
    assets: await clear(library.assets),
  };
  // Or what is absent now would come back locked.
  await library.forgetLocks();
  return counts;
}
