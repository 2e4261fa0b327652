import {
  type Asset,
  defaultFavoritePlaylists,
  type LibrarySnapshot,
  type Playlist,
  type Provider,
  type Series,
} from '@qelvo/library';
import { createExportIdTest } from '../document/exportIds';
import { isLocalFileProvider } from '../document/writer';
import { withOneActive } from './snapshot';

export interface PresentLibrary {
  readonly providers: readonly Provider[];
  readonly favoritePlaylists: readonly Playlist[];
  readonly lockedIds: readonly string[];
}

const findDefault = (id: string | null) =>
  defaultFavoritePlaylists.find(
    (known) => id === known.id || createExportIdTest('playlist', [known.id])(id ?? ''),
  );

/** No backup holds the providers of local files. Without its provider a file would be deleted. */
function carryOverLocalFiles(restored: readonly Provider[], present: readonly Provider[]): Provider[] {
  const local = present.filter(
    (provider) => isLocalFileProvider(provider) && !restored.some(({ id }) => id === provider.id),
  );
  return withOneActive([...restored, ...local]);
}

/** A backup has neither the id of a default list, nor its icon, nor its lock. */
function restoreDefault(playlist: Playlist, present: readonly Playlist[]): Playlist {
  const known = findDefault(playlist.id);
  if (!known) return playlist;
  const icon = playlist.iconUrl === '' && { iconUrl: known.iconUrl, isSystemIcon: true };
  const isProtected = present.some(({ id, isProtected }) => id === known.id && isProtected);
  return { ...playlist, ...icon, id: known.id, isProtected };
}

/** What was locked after the backup was made stays locked, although it comes back under another id. */
function keepLocks<Item extends Playlist | Asset | Series>(
  namespace: 'playlist' | 'asset' | 'series',
  records: readonly Item[],
  { lockedIds }: PresentLibrary,
): Item[] {
  const isLocked = createExportIdTest(namespace, lockedIds);
  return records.map((record) => (isLocked(record.id) ? { ...record, isProtected: true } : record));
}

/** Makes of a backup's snapshot the library that takes the place of the present one. */
export function fitSnapshotToLibrary(snapshot: LibrarySnapshot, present: PresentLibrary): LibrarySnapshot {
  const restored = keepLocks('playlist', snapshot.playlists, present).map((playlist) =>
    restoreDefault(playlist, present.favoritePlaylists),
  );
  const newIds = new Map(snapshot.playlists.map(({ id }, index) => [id, restored[index]?.id]));
  const missingDefaults = present.favoritePlaylists.filter(
    ({ id }) => findDefault(id)?.id === id && !restored.some((playlist) => playlist.id === id),
  );
  // A favourite belongs to no provider: that provider's next Update would delete it.
  const fitItem = <Item extends Asset | Series>(item: Item): Item => ({
    ...item,
    providerId: null,
    playlistId: newIds.get(item.playlistId ?? '') ?? item.playlistId,
  });

  return {
    providers: carryOverLocalFiles(snapshot.providers, present.providers),
    playlists: [...restored, ...missingDefaults].map((playlist) => ({ ...playlist, providerId: null })),
    // An episode has lost its series on the way, and nothing would show it. The series fetches its episodes anew.
    assets: keepLocks('asset', snapshot.assets, present)
      .filter(({ type }) => type !== 'serie')
      .map(fitItem),
    series: keepLocks('series', snapshot.series, present).map(fitItem),
    guides: [],
  };
}
