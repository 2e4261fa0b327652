import {
  type Asset,
  defaultFavoritePlaylists,
  type LibrarySnapshot,
  type Playlist,
  type Provider,
  type Series,
} from '@qelvo/library';
import { createExportIdLookup } from '../document/exportIds';
import { isLocalFileProvider } from '../document/writer';
import { withOneActive } from './snapshot';

export interface PresentLibrary {
  readonly providers: readonly Provider[];
  readonly favoritePlaylists: readonly Playlist[];
  readonly favorites: readonly (Asset | Series)[];
}

const findExportedDefault = createExportIdLookup('playlist', defaultFavoritePlaylists);
const findDefault = (id: string) =>
  defaultFavoritePlaylists.find((known) => id === known.id) ?? findExportedDefault(id);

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

/**
 * A favourite comes back under another id. It keeps the lock that it has now, and the category of its source, which
 * no backup tells and whose lock covers it.
 */
function keepLocks<Item extends Playlist | Asset | Series>(
  namespace: 'playlist' | 'asset' | 'series',
  records: readonly Item[],
  present: readonly Pick<Asset, 'id' | 'isProtected' | 'sourcePlaylistId'>[],
): Item[] {
  const findPresent = createExportIdLookup(namespace, present);
  return records.map((record) => {
    const { isProtected, sourcePlaylistId } = findPresent(record.id) ?? {};
    return { ...record, ...(isProtected && { isProtected }), ...(sourcePlaylistId && { sourcePlaylistId }) };
  });
}

/** Makes of a backup's snapshot the library that takes the place of the present one. */
export function fitSnapshotToLibrary(snapshot: LibrarySnapshot, present: PresentLibrary): LibrarySnapshot {
  const restored = keepLocks('playlist', snapshot.playlists, present.favoritePlaylists).map((playlist) =>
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
    assets: keepLocks('asset', snapshot.assets, present.favorites)
      .filter(({ type }) => type !== 'serie')
      .map(fitItem),
    series: keepLocks('series', snapshot.series, present.favorites).map(fitItem),
    guides: [],
  };
}
