// @vitest-environment happy-dom
import { appLibraryDatabase, appUserStateStore, type SavedReference } from '@qelvo/library';
import { createAsset, createPlaylist } from '@qelvo/library/testing';
import { sendAppEvent } from '@qelvo/shell';
import { act, cleanup, clickButton, render, screen, t, waitFor } from '@qelvo/shell/testing';
import { expect, test, vi } from 'vitest';
import { buildRemoteReference } from '../references/builders';
import { SavedRoute } from './SavedRoute';

/**
 * The fields in which a test's entry differs from `plainEntry`.
 */
type Entry = Partial<SavedReference>;

const plainEntry = buildRemoteReference({
  providerId: 'p1',
  routeType: 'live',
  item: createAsset({ id: 'item', name: 'Card' }),
});

/**
 * Fills the history and the library, renders the screen and returns its callbacks as mocks. It
 * waits for a heading, because the entries are read asynchronously.
 */
async function show(...entries: Entry[]) {
  // The tests share one store, so entries from an earlier call have to go first.
  await appUserStateStore.clearHistory();
  // Added one after another, so that the last entry is the newest and its card comes first.
  for (const entry of entries) await appUserStateStore.addHistory({ ...plainEntry, ...entry });
  await appLibraryDatabase.playlists.upsertMany([
    createPlaylist({ id: 'news' }),
    createPlaylist({ id: 'shows', type: 'serie' }),
    createPlaylist({ id: 'xtream:p1:live:playlist:2', providerId: 'p1' }),
  ]);
  await appLibraryDatabase.assets.upsertMany([
    createAsset({ id: 'stored', playlistId: 'news' }),
    createAsset({ id: 'xtream:p1:live:asset:7:2', playlistId: 'xtream:p1:live:playlist:2' }),
  ]);
  const shell = { onNavigateRoute: vi.fn(), onPlayReference: vi.fn(), onHistoryCleared: vi.fn() };
  render(<SavedRoute kind="history" t={t} userStateRevision={0} {...shell} />);
  await screen.findAllByRole('heading');
  return shell;
}

// Each case gives a name, the changes to `plainEntry` and the expected route without its `source`.
// For the episode, "Card" is the subtitle, because its card shows the series' name. That entry has
// no playlist, and "shows" is found as the only series playlist of the provider.
test.each<[string, Entry, object]>([
  [
    'a channel, in the playlist of its record',
    { id: 'stored' },
    { type: 'live', assetId: 'stored', playlistId: 'news', isPlayer: true },
  ],
  [
    'a channel of a deleted playlist',
    { playlistId: 'gone' },
    { type: 'live', assetId: 'item', isPlayer: true },
  ],
  [
    'a channel whose panel now has it in other lists',
    { id: 'xtream:p1:live:asset:7', playlistId: 'xtream:p1:live:playlist:1' },
    {
      type: 'live',
      assetId: 'xtream:p1:live:asset:7:2',
      playlistId: 'xtream:p1:live:playlist:2',
      isPlayer: true,
    },
  ],
  ['a film without a record', { routeType: 'movie' }, { type: 'movie-detail', assetId: 'item' }],
  [
    'an episode, as its series',
    { routeType: 'serie', kind: 'episode', title: 'Pilot', subtitle: 'Card', seriesId: 'show' },
    { type: 'series-detail', assetId: 'show', playlistId: 'shows' },
  ],
  ['a playlist', { kind: 'playlist', routeType: 'movie' }, { type: 'movies', playlistId: 'item' }],
])('opens %s', async (_, entry, route) => {
  const { onNavigateRoute } = await show(entry);
  await clickButton('Card');
  await waitFor(() => expect(onNavigateRoute).toHaveBeenCalledWith({ ...route, source: 'history' }));
});

// The id contains the catch-up marker, so the entry goes to the player with its position, even
// though the library has the channel "stored".
test('plays a past programme itself', async () => {
  const entry = { id: 'stored::catchup::7', playbackPosition: 90 };
  const { onNavigateRoute, onPlayReference } = await show(entry);
  await clickButton('Card');
  await waitFor(() => expect(onPlayReference).toHaveBeenCalledWith(expect.objectContaining(entry)));
  expect(onNavigateRoute).not.toHaveBeenCalled();
});

// The second entry isn't marked as a playlist, but its id equals its playlist id and it has no
// playback data, so it counts as one and merges with the first. The two channel entries share an
// id and differ only in their playlist, so both stay.
test('lists a playlist once, and a channel for each playlist it was played from', async () => {
  const visit = { id: 'news', playlistId: 'news', playbackUrl: null, title: 'News' };
  await show({ ...visit, kind: 'playlist' }, visit, { playlistId: 'a' }, { playlistId: 'b' });
  expect(screen.getAllByRole('button').map((card) => card.textContent)).toEqual(['News', 'Card', 'Card']);
});

test('a clearing that fails leaves the question open', async () => {
  const { onHistoryCleared } = await show({});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  // Set up after `show`, which calls `clearHistory` itself and would otherwise use up the single
  // rejection. The second press on "Delete" reaches the real method again.
  vi.spyOn(appUserStateStore, 'clearHistory').mockRejectedValueOnce(new Error('The disk is full.'));
  await act(async () => sendAppEvent('qelvo:history-clear-request'));
  await clickButton('Delete');
  expect(onHistoryCleared).not.toHaveBeenCalled();
  await clickButton('Delete');
  await waitFor(() => expect(onHistoryCleared).toHaveBeenCalledOnce());
});

// With three entries the cards are Three, Two, One, so "One" is at index 2. The second time they
// are Two, One, and it is at index 1. Focus must follow the card and not the index.
test('Back finds the card that was left, though it has another place by then', async () => {
  const entries = ['One', 'Two', 'Three'].map((title) => ({ id: title, title }));
  const { onNavigateRoute } = await show(...entries);
  await clickButton('One');
  await waitFor(() => expect(onNavigateRoute).toHaveBeenCalled());
  // Unmounts the first screen, as leaving it would, so that the second render has to restore the
  // focus.
  cleanup();
  await show(...entries.slice(0, 2));
  expect(screen.getAllByRole('button').map((card) => card.textContent)).toEqual(['Two', 'One']);
  expect(document.activeElement?.textContent).toBe('One');
});
