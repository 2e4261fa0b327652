import type { Translator } from '@qelvo/i18n';
import type { LibraryDatabase } from '../database';
import {
  cloneEpisodeIntoPlaylist,
  cloneItemIntoPlaylist,
  parseSourceSeriesIdFromFavoriteSeriesId,
  resolveProviderIdFromSeriesIdentifier,
} from '../favorites/copies';
import { createEmptyUserPlaylist, defaultFavoritePlaylists } from '../favorites/playlists';
import { createItemStore } from '../itemStore';
import { type CatalogItem, contentTypes, isSeriesRecord, type Playlist } from '../records';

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
const keepSort = <T extends CatalogItem>(copy: T, source: T, position: number): T => ({
  ...copy,
  sort: typeof source.sort === 'number' ? source.sort : position + 1,
});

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

  const items = createItemStore(library);
  const originals = await items.list(source);
  const copies = originals.map((item, position) =>
    keepSort(cloneItemIntoPlaylist(item, playlist.id), item, position),
  );
  await items.write(copies);
  const episodes = await Promise.all(
    originals.filter(isSeriesRecord).map(async ({ id }, index) =>
      (await library.assets.listEpisodesBySeries(id)).map((episode, position) => {
        const copy = cloneEpisodeIntoPlaylist(episode, playlist.id, copies[index]?.id ?? null);
        return keepSort(copy, episode, position);
      }),
    ),
  );
  await items.write(episodes.flat());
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
  // The copies are in IndexedDB, and the layout `fallback` means that it couldn't be opened. The next start of
  // the app tries again.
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
