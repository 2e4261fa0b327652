import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createJsonLibraryDatabase } from '../createLibrary';
import {
  cloneSeriesIntoPlaylist,
  parseSourceSeriesIdFromFavoriteSeriesId,
  resolveProviderIdFromSeriesIdentifier,
} from '../favorites/copies';
import { createEmptyUserPlaylist } from '../favorites/playlists';
import { createMemoryStorageAdapter } from '../storage/memoryAdapter';
import { createAsset, createPlaylist, createProvider, createSeries } from '../testing/records';
import { createLibraryWrites, type PlaylistMaterialization } from './libraryWrites';

const now = 1_790_000_000_000;
beforeEach(() => {
  vi.useFakeTimers({ now, toFake: ['Date'] });
});
afterEach(() => {
  vi.useRealTimers();
});

function createFavorites(catalog?: Partial<PlaylistMaterialization>) {
  const library = createJsonLibraryDatabase({ adapter: createMemoryStorageAdapter() });
  const nothing = async () => {};
  const getCatalog = () => ({
    ensurePlaylistItems: nothing,
    waitForPlaylistItemsPersistence: nothing,
    ...catalog,
  });
  return { library, favorites: createLibraryWrites({ library, getCatalog }) };
}

it('seeds the default favourites and keeps what the user made of them, but for the name', async () => {
  const { library, favorites } = createFavorites();
  await favorites.ensureDefaultFavoritePlaylists({ locale: 'en' });
  const [first, ...others] = await library.playlists.listFavorites();
  expect(others).toHaveLength(2);
  expect(first).toMatchObject({
    id: 'favorites:default:live:live-favorites',
    name: 'Live Favorites',
    iconUrl: 'live',
    sort: now,
    isProtected: false,
  });

  const changed = createPlaylist({
    ...first,
    id: String(first?.id),
    sort: 7,
    iconUrl: '',
    isProtected: true,
  });
  await library.playlists.upsert({ ...changed, name: 'Mine' });
  vi.setSystemTime(now + 1000);
  await favorites.ensureDefaultFavoritePlaylists({ locale: 'en' });
  expect(await library.playlists.getById(changed.id)).toEqual(changed);
});

it.each([
  ['Kids & Family 2', 'kids-family-2', 'Kids & Family 2'],
  ['Дети', 'playlist', 'Дети'],
  ['  ', 'new-movie-playlist', 'New Movie Playlist'],
])('names and identifies the new playlist "%s"', (name, slug, expectedName) => {
  const playlist = createEmptyUserPlaylist({
    routeType: 'movie',
    name,
    iconUrl: '',
    isSystemIcon: false,
    isFavorite: false,
  });
  expect(playlist).toMatchObject({ id: `playlist:user:${now}:${slug}`, name: expectedName, sort: now });
});

it('copies a category with the items that the catalogue brings in', async () => {
  const source = createPlaylist({ id: 'xtream:p1:live:1', name: 'News', isProtected: true, itemCount: 2 });
  const item = { playlistId: source.id, isProtected: true };
  const { library, favorites } = createFavorites({
    waitForPlaylistItemsPersistence: () =>
      library.assets.upsertMany([
        createAsset({ ...item, id: 'a:1', sort: 9 }),
        createAsset({ ...item, id: 'a:2', sort: 5, playbackSourceAssetId: 'origin' }),
      ]),
  });
  await library.providers.upsert(createProvider({ id: 'p1' }));

  const copy = await favorites.copyPlaylistSnapshotToFavorites(source);
  expect(copy).toMatchObject({ name: 'News', isFavorite: true, isProtected: false, providerId: null });
  expect(copy).not.toHaveProperty('itemCount');
  const copies = { playlistId: copy?.id, providerId: null, isProtected: false };
  expect(await library.assets.listByPlaylist(copy?.id ?? '')).toMatchObject([
    { ...copies, id: `fav:asset:a:2:${now}`, sort: 5, playbackSourceAssetId: 'origin' },
    { ...copies, id: `fav:asset:a:1:${now}`, sort: 9, playbackSourceAssetId: 'a:1' },
  ]);
});

it('copies series with their episodes, even when the catalogue fails', async () => {
  const { library, favorites } = createFavorites({
    ensurePlaylistItems: () => Promise.reject(new Error('offline')),
  });
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const source = createPlaylist({ id: 'category', type: 'serie' });
  await library.importSnapshot({
    providers: [createProvider({ id: 'p1' })],
    playlists: [source],
    series: [
      createSeries({ id: 's1', playlistId: source.id }),
      createSeries({ id: 's2', playlistId: source.id }),
    ],
    assets: [createAsset({ id: 'e1', type: 'serie', seriesId: 's2', playlistId: null, season: 1 })],
    guides: [],
  });

  const copy = await favorites.copyPlaylistSnapshotToFavorites(source);
  const series = await library.series.listByPlaylist(copy?.id ?? '');
  expect(series.map(({ sourceSeriesId }) => sourceSeriesId)).toEqual(['s1', 's2']);
  expect(await library.assets.listEpisodesBySeries(`fav:series:s2:${now}`)).toMatchObject([
    { id: `fav:episode:e1:${now}`, playlistId: copy?.id, playbackSourceAssetId: 'e1', season: 1 },
  ]);
  expect(warn).toHaveBeenCalledOnce();

  await expect(
    favorites.copyPlaylistSnapshotToFavorites(createPlaylist({ id: 'never opened' })),
  ).rejects.toThrow('offline');
  expect(await library.playlists.listFavorites('serie')).toHaveLength(1);
});

it('keeps the origin of a series through copies of copies', () => {
  const id = 'xtream:P:serie:series:7';
  const copy = cloneSeriesIntoPlaylist(createSeries({ id, providerId: null }), 'list');
  expect(copy).toMatchObject({ sourceSeriesId: id, sourceProviderId: 'P' });
  const again = cloneSeriesIntoPlaylist(copy, 'list2');
  expect(again).toMatchObject({ sourceSeriesId: id, sourceProviderId: 'P', playlistId: 'list2' });
});

it('reads source and provider out of identifiers, and null out of others', () => {
  expect(
    ['fav:series:m3u:P:1:17', 'fav:series:17', 'series:17', ''].map(parseSourceSeriesIdFromFavoriteSeriesId),
  ).toEqual(['m3u:P:1', null, null, null]);
  expect(['m3u:P:1', 'xtream::1', 'other:P', null].map(resolveProviderIdFromSeriesIdentifier)).toEqual([
    'P',
    null,
    null,
    null,
  ]);
});

it('fills in the origin of older series copies once', async () => {
  const { library, favorites } = createFavorites();
  await library.playlists.upsert(
    createPlaylist({ id: 'mine', type: 'serie', isFavorite: true, providerId: null }),
  );
  const old = createSeries({
    id: 'fav:series:xtream:P:serie:series:7:17',
    playlistId: 'mine',
    providerId: null,
  });
  await library.series.upsert(old);
  await favorites.backfillFavoriteSeriesSourceContext();
  const origin = { sourceSeriesId: 'xtream:P:serie:series:7', sourceProviderId: 'P' };
  expect(await library.series.getById(old.id)).toEqual({ ...old, ...origin });

  await library.series.upsert(old);
  await favorites.backfillFavoriteSeriesSourceContext();
  expect(await library.series.getById(old.id)).toEqual(old);
});
