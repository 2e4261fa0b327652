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
import { keepProviderIds } from './providerIds';
import { withOneActive } from './snapshot';

export interface PresentLibrary {
  readonly providers: readonly Provider[];
  readonly favoritePlaylists: readonly Playlist[];
}

const findExportedDefault = createExportIdLookup('playlist', defaultFavoritePlaylists);
const findDefault = (id: string) =>
  defaultFavoritePlaylists.find((known) => id === known.id) ?? findExportedDefault(id);

/**
 * Keeps the providers of M3U files on this computer, because backups don't contain them. If such a provider
 * were missing, the app would delete its file.
 */
function carryOverLocalFiles(restored: readonly Provider[], present: readonly Provider[]): Provider[] {
  const local = present.filter(
    (provider) => isLocalFileProvider(provider) && !restored.some(({ id }) => id === provider.id),
  );
  return withOneActive([...restored, ...local]);
}

/**
 * A backup changes the id of a default favourite playlist, and leaves out its built-in icon and its parental
 * lock. This function restores all three.
 */
function restoreDefault(playlist: Playlist, present: readonly Playlist[]): Playlist {
  const known = findDefault(playlist.id);
  if (!known) return playlist;
  const icon = playlist.iconUrl === '' && { iconUrl: known.iconUrl, isSystemIcon: true };
  const isProtected = present.some(({ id, isProtected }) => id === known.id && isProtected);
  return { ...playlist, ...icon, id: known.id, isProtected };
}

/** Turns the records of a backup into the library that replaces the present one. */
export function fitSnapshotToLibrary(backup: LibrarySnapshot, present: PresentLibrary): LibrarySnapshot {
  const snapshot = keepProviderIds(backup, present.providers);
  const restored = snapshot.playlists.map((playlist) => restoreDefault(playlist, present.favoritePlaylists));
  const newIds = new Map(snapshot.playlists.map(({ id }, index) => [id, restored[index]?.id]));
  const missingDefaults = present.favoritePlaylists.filter(
    ({ id }) => findDefault(id)?.id === id && !restored.some((playlist) => playlist.id === id),
  );
  // All items of a backup are favourites. With a `providerId`, the provider's next update would delete them.
  const fitItem = <Item extends Asset | Series>(item: Item): Item => ({
    ...item,
    providerId: null,
    playlistId: newIds.get(item.playlistId ?? '') ?? item.playlistId,
  });

  return {
    providers: carryOverLocalFiles(snapshot.providers, present.providers),
    playlists: [...restored, ...missingDefaults].map((playlist) => ({ ...playlist, providerId: null })),
    // Episodes are left out, because a backup doesn't say to which series they belong. A restored series
    // loads its episodes again.
    assets: snapshot.assets.filter(({ type }) => type !== 'serie').map(fitItem),
    series: snapshot.series.map(fitItem),
    guides: [],
  };
}
