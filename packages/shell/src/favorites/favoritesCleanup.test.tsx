// @vitest-environment happy-dom
import { act, clickButton, render, t } from '../testing';
import 'fake-indexeddb/auto';
import { type Asset, appLibraryDatabase as library, type Playlist } from '@qelvo/library';
import { createAsset, createSeries } from '@qelvo/library/testing';
import { expect, it, vi } from 'vitest';
import { onAppEvent } from '../events';
import { DeleteFavoritesConfirmModal } from './DeleteFavoritesConfirmModal';
import { useFavoritesCleanup } from './useFavoritesCleanup';

const onDeleted = vi.fn();

function Page({ screen = 'settings' }: { readonly screen?: 'settings' | 'live' }) {
  const cleanup = useFavoritesCleanup({ screen, locale: 'en', t, onDeleted });
  return (
    <>
      <button type="button" aria-label="Start" onClick={cleanup.settings.onDeleteAllFavorites}>
        {cleanup.settings.deleteFavoritesError}
      </button>
      {cleanup.isConfirmOpen && (
        <DeleteFavoritesConfirmModal t={t} onConfirm={cleanup.confirm} onCancel={cleanup.cancel} />
      )}
    </>
  );
}

const playlist = (id: string, isProtected: boolean): Playlist => ({
  id,
  isProtected,
  xtreamId: 1,
  name: id,
  description: '',
  iconUrl: '',
  isSystemIcon: false,
  type: 'live',
  sort: 1,
  providerId: null,
  isFavorite: true,
});

it('empties all favourite playlists after the question, and keeps the locked ones', async () => {
  await library.playlists.upsertMany([playlist('locked', true), playlist('open', false)]);
  const lockedDefault = playlist('favorites:default:live:live-favorites', true);
  await library.playlists.upsert(lockedDefault);
  await library.assets.upsert({ id: 'a', playlistId: 'locked', type: 'live', name: 'One' } as Asset);
  // Older versions could delete a playlist and leave its favourites in the library, like these.
  const left = { playlistId: 'deleted', providerId: null };
  await library.series.upsert(createSeries({ ...left, id: 's' }));
  await library.assets.upsertMany([
    createAsset({ ...left, id: 'film', type: 'movie' }),
    createAsset({ ...left, id: 'episode', type: 'serie', seriesId: 's' }),
    createAsset({ id: 'source' }),
  ]);

  const { rerender } = render(<Page />);
  await clickButton('Start');
  expect(document.activeElement?.textContent).toBe('Cancel');
  rerender(<Page screen="live" />);
  expect(document.querySelector('.app-shell__modal')).toBeNull();
  expect(await library.playlists.countFavorites()).toBe(3);

  rerender(<Page />);
  await clickButton('Start');
  const reloaded = new Promise((resolve) => onAppEvent('qelvo:reload-playlists', resolve));
  await clickButton('Delete');
  await act(async () => expect(await reloaded).toEqual({ source: 'settings:delete-favorites' }));
  expect(onDeleted).toHaveBeenCalledOnce();
  const names = (await library.playlists.listFavorites()).map(({ name }) => name).sort();
  expect(names).toEqual(['Live Favorites', 'Movie Favorites', 'Series Favorites', 'locked']);
  const { assets, series } = await library.exportSnapshot();
  expect([...assets, ...series].map(({ id }) => id)).toEqual(['source']);
  expect(await library.playlists.getById(lockedDefault.id)).toMatchObject({ isProtected: false });
});
