// @vitest-environment happy-dom
import { appCatalogMaterializationService as catalog } from '@qelvo/catalog';
import { cloneAssetIntoPlaylist, appLibraryDatabase as library, type SavedReference } from '@qelvo/library';
import { createAsset, createPlaylist, createProvider, createSeries } from '@qelvo/library/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { rememberLockHolders } from './lockHolders';
import { isCatalogItemProtected, isReferenceProtected, setPlaylistsProtection } from './protection';

const films = createPlaylist({ id: 'xtream:p1:movie:playlist:1', type: 'movie' });
const shows = createPlaylist({ id: 'xtream:p1:serie:playlist:1', type: 'serie' });
const film = createAsset({ id: 'film', type: 'movie', playlistId: films.id });
const show = createSeries({ id: 'show', playlistId: shows.id });

const restored = { playlistId: 'mine', providerId: null };
const filmCopy = { ...film, ...restored, id: 'copy' };
const strays = [
  filmCopy,
  { ...filmCopy, id: 'of an older title', name: 'Older' },
  { ...filmCopy, id: 'of an older address', url: 'http://older.example/film.mp4' },
  { ...film, id: 'of the history', providerId: 'deleted', playlistId: 'gone' },
  cloneAssetIntoPlaylist({ ...filmCopy, id: 'deleted copy' }, 'other'),
  { ...show, ...restored, id: 'show copy', name: 'Older', sourceSeriesId: show.id },
];
const freeCopy = createAsset({ ...restored, id: 'free', type: 'movie' });

beforeEach(async () => {
  // A day later, nothing that the case before has read is still known.
  vi.setSystemTime(Date.now() + 24 * 60 * 60 * 1000);
  await library.importSnapshot({
    providers: [createProvider({ id: 'p1' })],
    guides: [],
    playlists: [films, shows, createPlaylist({ ...restored, id: 'mine', isFavorite: true })],
    series: [],
    assets: [filmCopy],
  });
  // As after a restore, the categories' items are stored only once they are asked for.
  vi.spyOn(catalog, 'ensurePlaylistItems').mockImplementation(async (_, { type }) => {
    await (type === 'serie' ? library.series.upsert(show) : library.assets.upsert(film));
    return [];
  });
});

it('what has lost its category follows a later lock on it', async () => {
  expect(await Promise.all(strays.map(isCatalogItemProtected))).not.toContain(true);
  await setPlaylistsProtection([films.id, shows.id], true);
  expect(await Promise.all(strays.map(isCatalogItemProtected))).not.toContain(false);
  expect(await isCatalogItemProtected(freeCopy)).toBe(false);
});

it('a locked category is read once for many strays, and its unlock counts at once', async () => {
  await setPlaylistsProtection([films.id], true);
  expect(await isCatalogItemProtected(freeCopy)).toBe(false);
  expect(await isCatalogItemProtected(filmCopy)).toBe(true);
  expect(catalog.ensurePlaylistItems).toHaveBeenCalledOnce();
  await setPlaylistsProtection([films.id], false);
  expect(await isCatalogItemProtected(filmCopy)).toBe(false);
});

it("a stray's download follows a later lock too, when the copy is deleted", async () => {
  const download = { id: filmCopy.id, kind: 'asset' } as SavedReference;
  await rememberLockHolders(download);
  await library.assets.remove(filmCopy.id);
  await setPlaylistsProtection([films.id], true);
  expect(await isReferenceProtected(download)).toBe(true);
});

it('pulling the cable frees nothing', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.mocked(catalog.ensurePlaylistItems).mockRejectedValue(new Error('Offline.'));
  await setPlaylistsProtection([films.id], true);
  expect(await isCatalogItemProtected(filmCopy)).toBe(true);
  expect(catalog.ensurePlaylistItems).toHaveBeenCalled();
});
