import type { Translator } from '@qelvo/i18n';
import type { LibraryDatabase } from '../database';
import {
  cloneAssetIntoPlaylist,
  cloneEpisodeIntoPlaylist,
  cloneSeriesIntoPlaylist,
  parseSourceSeriesIdFromFavoriteSeriesId,
  resolveProviderIdFromSeriesIdentifier,
} from '../favorites/copies';
import { createEmptyUserPlaylist, defaultFavoritePlaylists } from '../favorites/playlists';
import { type Asset, contentTypes, type Playlist, type Series } from '../records';

const sourceContextFilledKey = 'qelvo:favorites:series-source-backfill:v1';

export const isDefaultFavorite = (playlistId: string) =>
  defaultFavoritePlaylists.some(({ id }) => id === playlistId);

/** Returns the default favourite playlists that aren't stored yet, or that have a name in another language. */
export async function listOutdatedDefaults({ playlists }: LibraryDatabase, t: Translator) {
  const now = Date.now();
  const outdated: Playlist[] = [];
  for (const [position, { id, type, nameKey, iconUrl }] of defaultFavoritePlaylists.entries()) {
    const stored = await playlists.getById(id);
    const name = t(nameKey);
    if (stored?.name === name) continue;
    outdated.push({
      id,
      xtreamId: stored?.xtreamId ?? now + position,
      name,
      description: stored?.description || '',
      iconUrl: stored?.iconUrl ?? iconUrl,
      isSystemIcon: stored?.isSystemIcon ?? true,
      isProtected: stored?.isProtected ?? false,
      isFavorite: true,
      type,
      sort: stored?.sort ?? now + position,
      providerId: null,
    });
  }
  return outdated;
}

/** Gives a copy the position of its source, so that the copies keep the order of their sources. */
const keepSort = <T extends Asset | Series>(copy: T, source: T, position: number): T => ({
  ...copy,
  sort: typeof source.sort === 'number' ? source.sort : position + 1,
});

async function copyAssetsSnapshotIntoPlaylist(
  { assets }: LibraryDatabase,
  sourceId: string,
  playlistId: string,
) {
  const sources = await assets.listByPlaylist(sourceId);
  if (sources.length === 0) return;
  await assets.upsertMany(
    sources.map((asset, position) => keepSort(cloneAssetIntoPlaylist(asset, playlistId), asset, position)),
  );
}

async function copySeriesSnapshotIntoPlaylist(
  library: LibraryDatabase,
  sourceId: string,
  playlistId: string,
) {
  const sources = await library.series.listByPlaylist(sourceId);
  if (sources.length === 0) return;
  const copies = sources.map((series, position) =>
    keepSort(cloneSeriesIntoPlaylist(series, playlistId), series, position),
  );
  await library.series.upsertMany(copies);

  const episodes = await Promise.all(
    sources.map(async (series, index) => {
      const seriesId = copies[index]?.id ?? null;
      return (await library.assets.listEpisodesBySeries(series.id)).map((episode, position) =>
        keepSort(cloneEpisodeIntoPlaylist(episode, playlistId, seriesId), episode, position),
      );
    }),
  );
  if (episodes.some(({ length }) => length > 0)) await library.assets.upsertMany(episodes.flat());
}

/** Copies a playlist with its stored items into a new favourite playlist. */
export async function copyIntoNewFavorite(library: LibraryDatabase, source: Playlist): Promise<Playlist> {
  const playlist: Playlist = {
    ...createEmptyUserPlaylist({
      routeType: source.type,
      name: source.name,
      iconUrl: source.iconUrl,
      isSystemIcon: source.isSystemIcon,
      isFavorite: true,
    }),
    description: source.description || '',
  };
  await library.playlists.upsert(playlist);
  await (source.type === 'serie'
    ? copySeriesSnapshotIntoPlaylist(library, source.id, playlist.id)
    : copyAssetsSnapshotIntoPlaylist(library, source.id, playlist.id));
  return playlist;
}

/** Removes all favourites and their playlists. Locked playlists that the user has created stay, but empty. */
export async function removeAllFavorites({ playlists, libraryStore }: LibraryDatabase) {
  // Removes the favourites by type and not by playlist. Older versions deleted playlists but left their
  // favourites in the library.
  for (const type of contentTypes) await libraryStore.replaceAssetsForProviderAndType(null, type, []);
  await libraryStore.replaceSeriesForProvider(null, []);
  for (const { id, isProtected } of await playlists.listFavorites()) {
    if (isDefaultFavorite(id) || !isProtected) await playlists.remove(id);
  }
}

/**
 * Adds `sourceSeriesId` and `sourceProviderId` to the copies of series that older versions of the app stored
 * without them. Does this only once.
 */
export async function fillSeriesSourceContext(library: LibraryDatabase) {
  if (await library.adapter.getItem(sourceContextFilledKey)) return;
  // With the layout `fallback`, IndexedDB couldn't be opened, and it holds the copies. The next start of the
  // app tries again.
  if ((await library.getLayout()) === 'fallback') return;
  const playlists = await library.playlists.listFavorites('serie');
  const copies = await Promise.all(playlists.map(({ id }) => library.series.listByPlaylist(id)));
  const filled = copies.flat().flatMap((series) => {
    const sourceSeriesId = series.sourceSeriesId || parseSourceSeriesIdFromFavoriteSeriesId(series.id);
    const sourceProviderId = series.sourceProviderId || resolveProviderIdFromSeriesIdentifier(sourceSeriesId);
    const isKnown = sourceSeriesId === series.sourceSeriesId && sourceProviderId === series.sourceProviderId;
    return isKnown ? [] : { ...series, sourceSeriesId, sourceProviderId };
  });
  if (filled.length > 0) await library.series.upsertMany(filled);
  await library.adapter.setItem(sourceContextFilledKey, new Date().toISOString());
}
