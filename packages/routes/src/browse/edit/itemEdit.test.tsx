// @vitest-environment happy-dom

import { createAsset, createPlaylist } from '@qelvo/library/testing';
import { onAppEvent, sendAppEvent } from '@qelvo/shell';
import { act, clickButton, fireEvent, screen } from '@qelvo/shell/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createTestBrowse, type TestBrowseOptions } from '../testing/createTestBrowse';
import { createAssets, recordToasts } from '../testing/kit';
import { BrowseModalsHost } from './BrowseModalsHost';
import { listDialogActions, passTime } from './testing';

// The tests step through the short periods in which clicks are held back, so they need a clock
// they can move.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Opens a playlist with the movies "a" to "e". The names of "b", "d" and "e" contain "sea" and the
 * others "land", so a search for "sea" hides "a" and "c".
 */
async function openFilms(options: TestBrowseOptions = {}) {
  const items = [...'abcde'].map((id, index) =>
    createAsset({ id, name: `${id} ${'bde'.includes(id) ? 'sea' : 'land'}`, type: 'movie', sort: index + 1 }),
  );
  const kit = await createTestBrowse({ route: 'movies/list', items, ...options });
  const { browse } = kit;
  const { assets } = browse.services.library;
  kit.draw(<BrowseModalsHost />);

  async function choose(...names: string[]) {
    for (const name of names) {
      await clickButton(name);
      await kit.settle();
    }
  }
  return {
    ...kit,
    edit: browse.edit.items,
    assets,
    choose,
    async chooseFor(id: string, ...names: string[]) {
      act(() => browse.edit.items.openLongPressMenu(id));
      await choose(...names);
    },
    // Switches the selection mode on and clicks each letter. The event toggles the mode, so call
    // this only while the mode is off. A letter given twice is deselected again.
    select: (ids: string) =>
      act(() => {
        sendAppEvent('qelvo:toggle-detail-batch-edit-mode');
        for (const id of ids) browse.edit.items.claimsActivation(id);
      }),
    shown: () => browse.items.state.get().ids.join(''),
    stored: async () => (await assets.listByPlaylist('list')).map(({ id }) => id).join(''),
  };
}

it('carries an item along with the focus, and stores its place when it is dropped', async () => {
  const { edit, chooseFor, shown, stored, settle, browse } = await openFilms();
  const toasts = recordToasts();
  await chooseFor('a', 'Move');
  // The item swaps places with each newly focused one: "bacde", "bcade", then "bcdae". Focusing
  // "a" itself changes nothing.
  for (const id of 'abacd') edit.focus(id);
  // A click so soon after the choice of "Move" doesn't drop the item yet.
  expect(edit.claimsActivation('a')).toBe(true);
  await passTime(450);
  expect([shown(), await stored(), browse.place.state.get().selectedItemId]).toEqual(['bcdae', 'abcde', 'a']);

  // By now the click counts as the drop. It is still claimed, so the item doesn't open, and only
  // this click starts the save.
  expect(edit.claimsActivation('a')).toBe(true);
  await settle();
  expect([await stored(), toasts]).toEqual(['bcdae', ['Saving order...', 'Order saved']]);
  // The drop holds back further clicks for longer than the menu choice did: still after 1300 ms,
  // but no longer after 1400 ms.
  await passTime(1300);
  expect(edit.claimsActivation('a')).toBe(true);
  await passTime(100);
  expect(edit.claimsActivation('a')).toBe(false);
});

it('puts a moved item back on Back, which then closes nothing', async () => {
  const { edit, chooseFor, shown, settle } = await openFilms();
  await chooseFor('b', 'Move');
  for (const id of 'ea') edit.focus(id);
  // "b" first swaps with "e" ("aecdb") and then with "a" ("becda"). Inserting instead of swapping
  // would have given "bacde".
  expect(shown()).toBe('becda');
  act(() => void sendAppEvent('qelvo:content-back-request'));
  await settle();
  expect([shown(), edit.state.get().sortingItemId]).toEqual(['abcde', null]);
});

it('inserts a dragged item, leaves hidden ones in their places, and forgets a drag that ended outside', async () => {
  const { edit, shown, stored, settle } = await openFilms({ input: { playlistSearchQuery: 'sea' } });
  edit.pick('d');
  // A drag that ends outside the list picks null. The drop that follows must then find nothing to
  // move.
  edit.pick(null);
  edit.drop('b');
  expect(shown()).toBe('bde');

  edit.pick('b');
  edit.drop('e');
  await settle();
  // A drag inserts, so "bde" becomes "deb". In the library the three items share out the places 2,
  // 4 and 5 that they held before, while the hidden "a" and "c" keep 1 and 3.
  expect([shown(), await stored()]).toEqual(['deb', 'adceb']);
});

it('stores a move beside a channel that the list hadn’t loaded, and only a move of its own moves that one', async () => {
  const { browse, edit, settle, assets } = await openFilms({
    route: 'live/list/a30',
    items: createAssets(40),
  });
  const readOrder = async () => (await assets.listByPlaylist('list')).map(({ id }) => Number(id.slice(1)));
  // Both ends are included: `count(5, 40)` gives 36 numbers.
  const count = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, row) => from + row);
  // The route names "a30", which is shown at the top although its stored place is the thirtieth.
  expect(browse.items.state.get().ids.slice(0, 3)).toEqual(['a30', 'a1', 'a2']);
  edit.pick('a2');
  edit.drop('a4');
  await settle();
  // "a30" is still at the top of the screen, but it is left out of the saved order. Otherwise
  // moving "a2" would also have stored "a30" first.
  expect(await readOrder()).toEqual([1, 3, 4, 2, ...count(5, 40)]);
  edit.pick('a30');
  edit.drop('a3');
  await settle();
  // Now "a30" itself was moved, so the visible order becomes the beginning of the playlist, and
  // "a30" leaves its old place between 29 and 31.
  const moved = [1, 3, 30, 4, 2, ...count(5, 29), ...count(31, 40)];
  expect(await readOrder()).toEqual(moved);
  // Loading the rest reaches the old place of "a30". It must not appear there a second time.
  while (browse.items.state.get().hasMore) await browse.items.loadMoreItems();
  expect(browse.items.state.get().ids).toEqual(moved.map((id) => `a${id}`));
});

it('ends the sort when a moved item is stored, and keeps the rows as they were shown', async () => {
  // The names run backwards, from "900" for the first film to "841" for the last. Sorting by name
  // therefore turns the stored order round, and the two orders can't be confused.
  const films = createAssets(60, 'movie').map((film, row) => ({ ...film, name: String(900 - row) }));
  const { browse, edit, settle } = await openFilms({ items: films });
  const { items, sort, services, place } = browse;
  browse.flow.applySortOption('name-asc');
  await settle();
  await browse.items.loadMoreItems();
  const { viewKey, ids: sorted } = items.state.get();
  expect([sorted.length, sorted[0]]).toEqual([36, 'a60']);
  browse.flow.handleItemFocus('a40', 20);

  edit.pick('a60');
  edit.drop('a58');
  await settle();
  // Inserting "a60" at the place of "a58" changes only the first three rows. The other loaded rows
  // keep their sorted order, although the sort has ended.
  const shown = ['a59', 'a58', 'a60', ...sorted.slice(3)];
  expect(sort.state.get().appliedSortOption).toBeNull();
  expect(items.state.get()).toMatchObject({ ids: shown, viewKey });
  expect(place.state.get().selectedItemId).toBe('a40');
  await browse.items.loadMoreItems();
  // The 36 rows on screen were stored as the beginning of the playlist. What follows is in the
  // library's own order, so the next page starts with "a1" and not with the next film by name.
  expect(items.state.get().ids.slice(36, 38)).toEqual(['a1', 'a2']);

  // The ended sort must not return: neither a browse created afterwards nor the stored preference
  // may still hold it.
  const again = await createTestBrowse({ route: 'movies/list' });
  expect(again.browse.sort.state.get().appliedSortOption).toBeNull();
  expect(await services.storage.getItem('qelvo:browse:detail-sort-preference:v1:vod')).toBeNull();
});

it('lets only the latest save of an order report, and tells of its failure', async () => {
  const { edit, assets, settle } = await openFilms();
  const toasts = recordToasts();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(assets, 'upsertMany')
    .mockResolvedValueOnce()
    .mockRejectedValueOnce(new Error('The disk is full.'));
  // The second drop comes before the first save has finished. The first then succeeds without a
  // message, because a newer save of the same playlist has taken over the reporting.
  for (const target of 'bc') {
    edit.pick('a');
    edit.drop(target);
  }
  await settle();
  expect(toasts).toEqual(['Saving order...', 'Saving order...', 'Could not save order']);
});

it('deletes an item only when the library has, and then selects its neighbour', async () => {
  const { chooseFor, choose, assets, shown, stored, browse } = await openFilms();
  const toasts = recordToasts();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(assets, 'removeMany').mockRejectedValueOnce(new Error('The disk is full.'));
  await chooseFor('e', 'Delete', 'Delete');
  // After the failure the item is still listed and the dialog is still open, so the person can try
  // again from there.
  expect([shown(), toasts.length, listDialogActions()]).toEqual(['abcde', 1, ['Delete', 'Cancel']]);

  await choose('Delete');
  // "e" was in the last row, which no longer exists, so the selection moves up to "d".
  expect([shown(), await stored(), browse.place.state.get().selectedItemId]).toEqual(['abcd', 'abcd', 'd']);
  expect(listDialogActions()).toEqual([]);
});

it('copies a selection once, in the order of the list, however often the playlist is clicked', async () => {
  const { select, choose, assets, browse, settle } = await openFilms();
  const reports = vi.fn();
  const stop = onAppEvent('qelvo:detail-batch-state', (detail) => reports(detail));
  // The second "c" deselects it, which leaves "d" and "a". They were clicked in that order, but
  // the copies below must follow the list: "a", then "d".
  select('dacc');
  act(() => void sendAppEvent('qelvo:detail-batch-add-to-favorites'));
  await choose('Add to favorites', 'Cancel');
  // Cancelling the choice of a playlist keeps both the mode and the selection, so the next attempt
  // needs no new clicks.
  expect(reports).toHaveBeenLastCalledWith({ active: true, selectionCount: 2 });

  act(() => void sendAppEvent('qelvo:detail-batch-add-to-favorites'));
  await choose('Add to favorites');
  const [favorite] = await browse.services.library.playlists.listFavorites('movie');
  const button = screen.getByRole('button', { name: favorite?.name });
  fireEvent.click(button);
  // The second click must not copy again. Two copies in the favourite playlist, not four, show
  // that it was ignored.
  fireEvent.click(button);
  await settle();
  stop();
  const copies = await assets.listByPlaylist(favorite?.id ?? '');
  expect(copies.map((copy) => copy.playbackSourceAssetId)).toEqual(['a', 'd']);
  expect(reports).toHaveBeenLastCalledWith({ active: false, selectionCount: 0 });
  // The first click of a double click closes the dialog, and the second hits the item beneath it. The item
  // must not open.
  expect(browse.edit.items.claimsActivation('a')).toBe(true);
});

it('shows a copy at once when it goes into the playlist that is open', async () => {
  // This favourite has the id of the playlist that `openFilms` opens, so the copy's target is the
  // list on screen.
  const mine = createPlaylist({
    id: 'list',
    name: 'Mine',
    type: 'movie',
    providerId: null,
    isFavorite: true,
  });
  const { chooseFor, browse, shown } = await openFilms({ playlists: [mine] });
  await chooseFor('b', 'Add to Favorites', 'Mine');
  expect(shown()).toMatch(/^abcdefav:asset:b:/);
  expect(browse.items.state.get().items).toHaveLength(6);
});

it('deletes a selection, of which one item has gone by its own menu', async () => {
  const { select, chooseFor, choose, shown, stored } = await openFilms();
  select('bcd');
  await chooseFor('c', 'Delete', 'Delete');
  act(() => void sendAppEvent('qelvo:detail-batch-delete-request'));
  // Deleting "c" from its own menu only deselects "c". The mode stays on with "b" and "d", and the
  // count must not include the deleted item.
  screen.getByText(/remove 2 selected items/);
  await choose('Delete');
  expect([shown(), await stored()]).toEqual(['ae', 'ae']);
});

it('acts on all of a selection, also on what a search has taken out of the list', async () => {
  // Grants access only to items that aren't locked, like a person who doesn't enter the PIN.
  const ensureItemAccess = vi.fn(async (item: { isProtected: boolean }) => !item.isProtected);
  const { select, setInput, settle, choose, assets, stored } = await openFilms({
    access: { isEnabled: () => true, ensureItemAccess },
  });
  select('ac');
  // Neither "a" nor "c" matches the search, so the whole selection is now hidden.
  setInput({ playlistSearchQuery: 'sea' });
  await settle();
  for (const action of ['Lock selected', 'Unlock selected']) {
    act(() => void sendAppEvent('qelvo:detail-batch-add-to-favorites'));
    await choose(action);
    // Holds after both actions, for different reasons: the first has locked "c", and the second is
    // refused because `mayUnlock` reads the hidden items from the library and finds them locked.
    expect(await assets.getById('c')).toMatchObject({ isProtected: true });
  }
  ensureItemAccess.mockResolvedValue(true);
  act(() => void sendAppEvent('qelvo:detail-batch-delete-request'));
  await choose('Delete');
  expect(await stored()).toBe('bde');
});

it('locks without the PIN, and unlocks only with it', async () => {
  const ensureItemAccess = vi.fn(async () => false);
  const { chooseFor, assets, browse } = await openFilms({
    access: { isEnabled: () => true, ensureItemAccess },
  });
  // Reads the lock from the shown list and from the library, because an action has to change both.
  const readLocks = async () => [
    browse.items.find('b')?.isProtected,
    (await assets.getById('b'))?.isProtected,
  ];
  await chooseFor('b', 'Lock');
  expect(ensureItemAccess).not.toHaveBeenCalled();
  await chooseFor('b', 'Unlock');
  expect(await readLocks()).toEqual([true, true]);
  ensureItemAccess.mockResolvedValue(true);
  await chooseFor('b', 'Unlock');
  expect(await readLocks()).toEqual([false, false]);
});

it('sorts on OK alone, and opens the dialog on the option in force', async () => {
  const { choose, shown } = await openFilms();
  const open = () => act(() => void sendAppEvent('qelvo:open-detail-sort-modal'));
  open();
  await choose('Sort Z-A', 'OK');
  open();
  await choose('Sort A-Z', 'Cancel');
  open();
  // The cancelled "Sort A-Z" has left no trace: the list is still sorted the other way, and the
  // reopened dialog marks the applied option.
  expect([shown(), screen.getByRole('button', { pressed: true }).textContent]).toEqual([
    'edcba',
    'Sort Z-A✓',
  ]);
});
