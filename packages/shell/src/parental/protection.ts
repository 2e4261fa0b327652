import {
  type Asset,
  isSeriesRecord,
  appLibraryDatabase as library,
  type SavedReference,
  type Series,
} from '@qelvo/library';

// A lock covers what lies below it: a playlist's its series and items, a series' its episodes.

type Id = string | null | undefined;

export const isPlaylistProtectedById = async (id: Id) =>
  Boolean(id && (await library.playlists.getById(id))?.isProtected);

async function isSeriesProtectedById(id: Id): Promise<boolean> {
  const series = id ? await library.series.getById(id) : null;
  return series !== null && (series.isProtected || isPlaylistProtectedById(series.playlistId));
}

async function isAssetProtectedById(id: Id): Promise<boolean> {
  return isCatalogItemProtected(id ? await library.assets.getById(id) : null);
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

export async function clearAllProtectionFlags() {
  const snapshot = await library.exportSnapshot();
  async function clear<Item extends Lockable>(collection: LockableCollection<Item>, items: readonly Item[]) {
    return countChanges(items, async ({ id, isProtected }) => {
      // The snapshot may be old by now, so it only tells which records to look at.
      const item = isProtected === false ? null : await collection.getById(id);
      return item !== null && (await writeProtection(collection, [item], false)) > 0;
    });
  }
  return {
    playlists: await clear(library.playlists, snapshot.playlists),
    series: await clear(library.series, snapshot.series),
    assets: await clear(library.assets, snapshot.assets),
  };
}
