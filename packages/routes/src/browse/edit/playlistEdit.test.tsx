// @vitest-environment happy-dom

import { createPlaylist } from '@qelvo/library/testing';
import { sendAppEvent } from '@qelvo/shell';
import { act, clickButton, fireEvent } from '@qelvo/shell/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createTestBrowse } from '../testing/createTestBrowse';
import { PlaylistSelectionView } from '../views/PlaylistSelectionView';
import { BrowseModalsHost } from './BrowseModalsHost';
import { listDialogActions, passTime } from './testing';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Draws the dialogs for four live playlists, "a" to "d", with access control on. The list itself
 * isn't drawn, so tests call `focus`, `pick` and `claimsActivation` directly.
 */
async function showPlaylists() {
  const playlists = [...'abcd'].map((id, index) =>
    createPlaylist({ id, name: id, type: 'live', sort: index + 1 }),
  );
  const kit = await createTestBrowse({ playlists, access: { isEnabled: () => true } });
  const { browse } = kit;
  const { library } = browse.services;
  kit.draw(<BrowseModalsHost />);
  return {
    ...kit,
    edit: browse.edit.playlists,
    library,
    async chooseFor(id: string, ...names: string[]) {
      act(() => browse.edit.playlists.openLongPressMenu(id));
      for (const name of names) {
        await clickButton(name);
        await kit.settle();
      }
    },
    shown: () => browse.playlists.state.get().playlists.reduce((ids, { id }) => ids + id, ''),
    // Reads the order from the library, so that a test can tell a move that is only shown from one
    // that is saved.
    stored: async () =>
      (await library.playlists.listByProviderAndType('p1', ['live'])).map(({ id }) => id).join(''),
  };
}

it('offers its menu, and opens nothing for a moment after it was cancelled', async () => {
  const { edit, chooseFor } = await showPlaylists();
  await chooseFor('b');
  expect(listDialogActions()).toEqual(['Move', 'Copy to Favorites', 'Lock', 'Delete', 'Edit', 'Cancel']);

  await clickButton('Cancel');
  // The click that closes the menu could also hit the playlist beneath it, so activation is
  // claimed at first and free again after 300 ms.
  expect(edit.claimsActivation('b')).toBe(true);
  await passTime(300);
  expect(edit.claimsActivation('b')).toBe(false);
});

it('moves a playlist by keys and by a drag', async () => {
  const { edit, chooseFor, settle, shown, stored } = await showPlaylists();
  await chooseFor('a', 'Move');
  act(() => edit.focus('c'));
  await passTime(450);
  // Playlists are inserted, also when moved by keys: "a" goes to the place of "c" and gives
  // "bcad". A swap, as used for items, would give "cbad". Nothing is stored before the drop.
  expect([shown(), await stored()]).toEqual(['bcad', 'abcd']);
  expect(edit.claimsActivation('a')).toBe(true);
  await settle();
  expect(await stored()).toBe('bcad');

  edit.pick('d');
  edit.drop('c');
  await settle();
  // The drag starts from "bcad". "d" takes the second place from "c", and "c" and "a" move down by
  // one.
  expect([shown(), await stored()]).toEqual(['bdca', 'bdca']);
});

it('gives up a move when Left leaves the list', async () => {
  const { edit, chooseFor, draw, shown } = await showPlaylists();
  // The key press below needs a real card to land on, so this test also draws the list.
  draw(<PlaylistSelectionView />);
  await chooseFor('a', 'Move');
  act(() => edit.focus('c'));
  expect(shown()).toBe('bcad');
  fireEvent.keyDown(document.querySelector('[data-id="a"]') ?? document, { key: 'ArrowLeft' });
  expect([shown(), edit.state.get().draggingPlaylistId]).toEqual(['abcd', null]);
});

it('copies, unlocks and deletes a locked playlist only with the PIN', async () => {
  const { browse, library, chooseFor, shown, stored } = await showPlaylists();
  // Refuses every request as if the PIN were wrong. Locking never asks, so "Lock" still works,
  // while the three actions after it end in a cancelled menu.
  const mayGiveAway = vi.spyOn(browse.gate, 'mayGiveAway').mockResolvedValue(false);
  await chooseFor('d', 'Lock');
  await chooseFor('d', 'Copy to Favorites');
  await chooseFor('d', 'Unlock');
  await chooseFor('d', 'Delete', 'Delete');
  expect(await library.playlists.getById('d')).toMatchObject({ isProtected: true });
  expect(await library.playlists.listFavorites('live')).toEqual([]);

  mayGiveAway.mockResolvedValue(true);
  await chooseFor('d', 'Copy to Favorites');
  // Copying takes a moment, because the playlist's items are first fetched and stored.
  await passTime(1000);
  await chooseFor('d', 'Delete', 'Delete');
  expect(await library.playlists.listFavorites('live')).toMatchObject([{ name: 'd' }]);
  // The deleted playlist was in the last row, so "c" above it is selected. Its copy stays in the
  // favourites.
  expect([shown(), await stored(), browse.place.state.get().selectedPlaylistId]).toEqual(['abc', 'abc', 'c']);
});

it('tells the shell what is selected, until the header has acted on it or the edit mode ends', async () => {
  const { edit, shell, setInput, settle } = await showPlaylists();
  // Returns what the shell was told last, once the step's effects have settled.
  const reportAfter = async (step: () => unknown) => {
    step();
    await settle();
    return shell.onBatchSelectionChange.mock.lastCall?.[0];
  };
  await reportAfter(() => setInput({ editMode: true }));
  // "b" is clicked twice and drops out. The ids come in the order of the clicks, unlike an item
  // selection, which follows the list.
  expect(await reportAfter(() => [...'cabb'].map(edit.claimsActivation))).toEqual(['c', 'a']);
  const source = 'playlist-management:delete';
  // A reload event with this source means that the header has dealt with the selection, so it is
  // emptied while the edit mode stays on.
  expect(await reportAfter(() => sendAppEvent('qelvo:reload-playlists', { source }))).toEqual([]);
  expect(await reportAfter(() => edit.claimsActivation('d'))).toEqual(['d']);
  expect(await reportAfter(() => setInput({ editMode: false }))).toEqual([]);
  // Just after the edit mode ends, a late click meant for the selection must not open the
  // playlist.
  expect(edit.claimsActivation('d')).toBe(true);
});
