// @vitest-environment happy-dom

import {
  type Asset,
  appLibraryWrites,
  defaultFavoritePlaylists,
  appLibraryDatabase as library,
  type Playlist,
} from '@qelvo/library';
import { createAsset, createPlaylist, createSeries } from '@qelvo/library/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { ScreenName } from '../contracts';
import { onAppEvent } from '../events';
import { disableParentalControl, setParentalControlPin } from '../parental/controlState';
import { act, clickButton, press, render, settle, t } from '../testing';
import { usePlaylistManagement } from './usePlaylistManagement';

// Without `crypto.subtle`, a PIN is hashed at once. With it, the hash could come after `settle` has ended.
vi.stubGlobal('crypto', {});

let management: ReturnType<typeof usePlaylistManagement>;
function Page({ screen }: { readonly screen: ScreenName }) {
  management = usePlaylistManagement(screen, t);
  return management.dialogs;
}

let page: ReturnType<typeof render>;
const visit = async (screen: ScreenName) => {
  page.rerender(<Page screen={screen} />);
  await settle();
};
const enterPin = async (pin: string) => {
  for (const digit of pin) await clickButton(digit);
  await clickButton('OK');
};
const select = (...ids: string[]) => act(() => management.setSelectedBatchPlaylistIds(ids));
const titles = () =>
  [...document.querySelectorAll('.app-shell__modal-title')].map((each) => each.textContent);

let reloads: (string | undefined)[] = [];
onAppEvent('qelvo:reload-playlists', (detail) => reloads.push(detail?.source.split(':')[1]));

beforeEach(async () => {
  reloads = [];
  const playlist = (id: string, fields: Partial<Playlist> = {}) =>
    ({ id, name: id, type: 'movie', iconUrl: '', isProtected: false, ...fields }) as Playlist;
  await library.importSnapshot({
    providers: [],
    guides: [],
    series: [],
    playlists: [
      playlist('night', { isProtected: true }),
      playlist('day'),
      playlist('mine', { isFavorite: true }),
    ],
    assets: [{ id: 'film', playlistId: 'night', type: 'movie', isProtected: false } as Asset],
  });
  await setParentalControlPin('1234');
  page = render(<Page screen="movies" />);
  await settle();
});
afterEach(async () => {
  await act(() => disableParentalControl({ clearProtectionFlags: false }));
});

it('deletes a locked playlist only with the PIN, and its items stay locked', async () => {
  select('day', 'night');
  act(() => management.requestDelete());
  await clickButton('Delete');
  await enterPin('9999');
  expect(titles()).toEqual(['Delete playlists?']);
  expect([await library.playlists.getById('day'), reloads]).toEqual([expect.anything(), []]);

  await clickButton('Delete');
  await enterPin('1234');
  expect([titles(), reloads, management.batchSelectionCount]).toEqual([[], ['delete'], 0]);
  expect((await library.playlists.list()).map(({ id }) => id)).toEqual(['mine']);
  expect((await library.assets.getById('film'))?.isProtected).toBe(true);
});

it("deletes a list of the person's own with its copies, but a default one leaves them", async () => {
  const lists = ['own', defaultFavoritePlaylists[2].id];
  const own = { providerId: null, type: 'serie' } as const;
  await library.playlists.upsertMany(lists.map((id) => createPlaylist({ ...own, id, isFavorite: true })));
  await library.series.upsertMany(
    lists.map((id) => createSeries({ id: `series of ${id}`, playlistId: id, providerId: null })),
  );
  await library.assets.upsertMany(
    lists.map((id) =>
      createAsset({ ...own, id: `episode of ${id}`, seriesId: `series of ${id}`, playlistId: null }),
    ),
  );
  select(...lists);
  act(() => management.requestDelete());
  await clickButton('Delete');
  const { playlists, series, assets } = await library.exportSnapshot();
  expect([playlists.length, series.length, assets.length]).toEqual([3, 1, 2]);
});

it('edits a playlist as it is stored by then, and not one that is gone', async () => {
  const { playlists } = library;
  for (const id of ['day', 'mine']) {
    await act(() => management.requestEditById(id));
    const opened = await playlists.getById(id);
    if (opened && id === 'day') await playlists.upsert({ ...opened, sort: 7 });
    else await playlists.remove(id);
    await clickButton('Save');
    expect(titles()).toEqual([]);
  }
  expect([await playlists.getById('day'), await playlists.getById('mine')]).toMatchObject([
    { sort: 7 },
    null,
  ]);
});

it('keeps a lock that is set while another order of the playlists is being stored', async () => {
  const { listFavorites, upsertMany } = library.playlists;
  await upsertMany(['one', 'two'].map((id, sort) => createPlaylist({ id, sort, isFavorite: true })));
  select('one');
  await act(async () => management.requestCopyToFavorites());
  vi.spyOn(library.playlists, 'listFavorites').mockImplementationOnce(async (...input) => {
    const stored = await listFavorites(...input);
    await clickButton('Lock selected');
    return stored;
  });
  await appLibraryWrites.orderPlaylists('favorites', ['two', 'one']);
  await settle();
  expect(await listFavorites()).toMatchObject([
    { id: 'mine' },
    { id: 'two' },
    { id: 'one', isProtected: true },
  ]);
});

it('copies and unlocks a locked playlist only with the PIN', async () => {
  const copies = async () => (await library.playlists.listFavorites('movie')).map(({ name }) => name).sort();
  select('night', 'mine');
  await act(async () => management.requestCopyToFavorites());
  await settle();
  await clickButton('Add to favorites');
  await press('Escape');
  expect([titles(), await copies()]).toEqual([['Batch actions'], ['mine']]);
  await clickButton('Add to favorites');
  await enterPin('1234');
  expect([titles(), await copies(), reloads]).toEqual([[], ['mine', 'night'], ['create']]);

  select('night');
  await act(async () => management.requestCopyToFavorites());
  await settle();
  await clickButton('Unlock selected');
  await enterPin('1234');
  expect((await library.playlists.getById('night'))?.isProtected).toBe(false);
});

it('creates a playlist of the type in view and edits it, with keys alone', async () => {
  act(() => management.requestCreate());
  expect([titles(), document.activeElement?.tagName]).toEqual([['Create favorite playlist'], 'INPUT']);
  await press('ArrowDown');
  await press('ArrowRight');
  await press('Enter');
  await press('ArrowDown');
  // The dialog ignores an Enter that comes less than 260 ms after the last one. So the clock is set forward.
  vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 300);
  await press('Enter');
  await settle();
  const created = (await library.playlists.list()).find(({ id }) => id.startsWith('playlist:user:'));
  expect(created).toMatchObject({
    isFavorite: true,
    iconUrl: 'series',
    type: 'movie',
    providerId: null,
  });

  select(created?.id ?? '');
  await act(async () => management.requestEdit());
  await settle();
  expect(titles()).toEqual(['Edit playlist']);
  await press('Backspace');
  expect(titles()).toEqual(['Edit playlist']);
  await press('ArrowDown');
  await press('Backspace');
  expect([titles(), reloads]).toEqual([[], ['create']]);
});

it('closes everything when the screen changes, and remembers how films are shown', async () => {
  act(() => management.setViewMode('grid'));
  act(() => management.setEditMode(true));
  select('night');
  act(() => management.requestDelete());
  await clickButton('Delete');
  expect(titles()).toHaveLength(2);
  await visit('live');
  expect([titles(), management.editMode, management.batchSelectionCount]).toEqual([[], false, 0]);
  expect(management.viewMode).toBe('list');
  await visit('movies');
  expect(management.viewMode).toBe('grid');
  expect(await library.playlists.getById('night')).not.toBeNull();
});

it('says so when a write fails, and leaves the question open', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(library.playlists, 'remove').mockRejectedValue(new Error('The disk is full.'));
  const toast = vi.fn();
  const stop = onAppEvent('qelvo:toast', (detail) => toast(detail?.tone));
  select('day');
  act(() => management.requestDelete());
  await clickButton('Delete');
  stop();
  expect([toast.mock.calls, titles(), reloads]).toEqual([[['error']], ['Delete playlists?'], []]);
});
