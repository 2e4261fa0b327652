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
export async function setPlaylistChildrenProtection(id: string, isProtected: boolean): Promise<boolean> {
  const series = await writeProtection(library.series, await library.series.listByPlaylist(id), isProtected);
  const assets = await writeProtection(library.assets, await library.assets.listByPlaylist(id), isProtected);
  return series + assets > 0;
}

/** Unlocking a playlist also unlocks what was locked in it one by one. */
async function setPlaylistProtectionById(id: string, isProtected: boolean): Promise<boolean> {
  const playlist = await library.playlists.getById(id);
  if (!playlist) return false;
  const written = await writeProtection(library.playlists, [playlist], isProtected);
  const hasChangedChild = !isProtected && (await setPlaylistChildrenProtection(id, false));
  return written > 0 || hasChangedChild;
}

async function setSeriesProtectionById(id: string, isProtected: boolean): Promise<boolean> {
  const series = await library.series.getById(id);
  if (!series) return false;
  const written = await writeProtection(library.series, [series], isProtected);
  const episodes = await library.assets.listEpisodesBySeries(id);
  await writeProtection(library.assets, episodes, isProtected);
  return written > 0 || episodes.length > 0;
}

async function setAssetProtectionById(id: string, isProtected: boolean): Promise<boolean> {
  const asset = await library.assets.getById(id);
  return asset !== null && (await writeProtection(library.assets, [asset], isProtected)) > 0;
}

async function setCatalogItemProtection(item: Asset | Series, isProtected: boolean): Promise<boolean> {
  const isSeries = isSeriesRecord(item);
  const setById = isSeries ? setSeriesProtectionById : setAssetProtectionById;
  if (await setById(item.id, isProtected)) return true;
  // The provider's items are shown before they are stored.
  if (isSeries) {
    if (await library.series.getById(item.id)) return false;
    await library.series.upsert({ ...item, isProtected });
  } else {
    if (await library.assets.getById(item.id)) return false;
    await library.assets.upsert({ ...item, isProtected });
  }
  return true;
}

async function countChanges<T>(targets: Iterable<T>, change: (target: T) => Promise<boolean>) {
  let count = 0;
  for (const target of targets) if (await change(target)) count += 1;
  return count;
}

/** Resolves with the number of playlists that changed, or whose items did. */
export const setPlaylistsProtection = (ids: readonly string[], isProtected: boolean) =>
  countChanges(new Set(ids.filter(Boolean)), (id) => setPlaylistProtectionById(id, isProtected));

/** Resolves with the number of items that changed. A series takes its episodes with it. */
export const setCatalogItemsProtection = (
  items: readonly (Asset | Series | null)[],
  isProtected: boolean,
) => {
  const byId = new Map(items.flatMap((item) => (item ? [[item.id, item]] : [])));
  return countChanges(byId.values(), (item) => setCatalogItemProtection(item, isProtected));
};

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
