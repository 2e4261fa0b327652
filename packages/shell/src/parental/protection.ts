import {
  type Asset,
  isSeriesRecord,
  appLibraryDatabase as library,
  type SavedReference,
  type Series,
} from '@qelvo/library';

// A lock covers what lies below it: a playlist's its series and items, a series' its episodes.

type Id = string | null | undefined;

/** After a restore a provider's records are absent until they are opened, but history and downloads lead to them. */
const wasLocked = async (id: Id) => Boolean(id && (await library.listLockedIds()).includes(id));

export async function isPlaylistProtectedById(id: Id): Promise<boolean> {
  const playlist = id ? await library.playlists.getById(id) : null;
  return playlist ? Boolean(playlist.isProtected) : wasLocked(id);
}

async function isSeriesProtectedById(id: Id): Promise<boolean> {
  const series = id ? await library.series.getById(id) : null;
  return series ? series.isProtected || isPlaylistProtectedById(series.playlistId) : wasLocked(id);
}

async function isAssetProtectedById(id: Id): Promise<boolean> {
  const asset = id ? await library.assets.getById(id) : null;
  return asset ? isCatalogItemProtected(asset) : wasLocked(id);
}

/** Trusts the record's own lock and looks up those above it. */
export async function isCatalogItemProtected(item: Asset | Series | null): Promise<boolean> {
  if (!item) return false;
  if (item.isProtected) return true;
  if (!isSeriesRecord(item) && (await isSeriesProtectedById(item.seriesId))) return true;
  return isPlaylistProtectedById(item.playlistId);
}

export async function isReferenceProtected(reference: SavedReference | null): Promise<boolean> {
  if (!reference) return false;
  const { id, kind, playlistId, seriesId } = reference;
  if (kind === 'playlist') return isPlaylistProtectedById(playlistId || id);
  if (kind === 'series') return isSeriesProtectedById(seriesId || id);
  if (kind === 'episode' && (await isSeriesProtectedById(seriesId))) return true;
  // A past programme has its channel's id in front of its own, and its channel's lock.
  const [assetId] = id.split('::catchup::');
  return (await isAssetProtectedById(assetId)) || isPlaylistProtectedById(playlistId);
}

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
