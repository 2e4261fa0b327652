// @vitest-environment happy-dom
import 'fake-indexeddb/auto';
import { createTranslator } from '@qelvo/i18n';
import { type Asset, appLibraryDatabase as library, type Playlist } from '@qelvo/library';
import { act } from 'react';
import { createRoot } from 'react-dom/client';
import { expect, it, vi } from 'vitest';
import { onAppEvent } from '../events';
import { DeleteFavoritesConfirmModal } from './DeleteFavoritesConfirmModal';
import { useFavoritesCleanup } from './useFavoritesCleanup';

const t = createTranslator('en');
const onDeleted = vi.fn();

function Page({ route = 'settings' }: { readonly route?: 'settings' | 'live' }) {
  const cleanup = useFavoritesCleanup({ route, locale: 'en', t, onDeleted });
  return (
    <>
      <button type="button" id="start" onClick={cleanup.settings.onDeleteAllFavorites}>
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
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  await library.playlists.upsertMany([playlist('locked', true), playlist('open', false)]);
  const lockedDefault = playlist('favorites:default:live:live-favorites', true);
  await library.playlists.upsert(lockedDefault);
  await library.assets.upsert({ id: 'a', playlistId: 'locked', type: 'live', name: 'One' } as Asset);
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  const render = (page: React.ReactNode) => act(() => root.render(page));
  const click = (label: string) =>
    act(() => {
      const buttons = [...document.querySelectorAll<HTMLButtonElement>('.app-shell__modal-action')];
      buttons.find(({ textContent }) => textContent === label)?.click();
    });
  const start = () => act(() => document.querySelector<HTMLButtonElement>('#start')?.click());

  render(<Page />);
  start();
  expect(document.activeElement?.textContent).toBe('Cancel');
  render(<Page route="live" />);
  expect(document.querySelector('.app-shell__modal')).toBeNull();
  expect(await library.playlists.countFavorites()).toBe(3);

  render(<Page />);
  start();
  const reloaded = new Promise((resolve) => onAppEvent('qelvo:reload-playlists', resolve));
  click('Delete');
  await act(async () => expect(await reloaded).toEqual({ source: 'settings:delete-favorites' }));
  expect(onDeleted).toHaveBeenCalledOnce();
  const names = (await library.playlists.listFavorites()).map(({ name }) => name).sort();
  expect(names).toEqual(['Live Favorites', 'Movie Favorites', 'Series Favorites', 'locked']);
  expect(await library.assets.countByPlaylist('locked', 'live')).toBe(0);
  expect(await library.playlists.getById(lockedDefault.id)).toMatchObject({ isProtected: false });
  act(() => root.unmount());
});
