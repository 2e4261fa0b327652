// @vitest-environment happy-dom
import { appLibraryDatabase as library, type SavedReference } from '@qelvo/library';
import { createAsset } from '@qelvo/library/testing';
import { resolvePlaybackSessionKey } from '@qelvo/playback';
import { beforeEach, expect, it, vi } from 'vitest';
import { listHoldersById } from '../parental/lockHolders';
import { createNavigator } from '../routing/navigator';
import { createHistoryWriter } from './historyWriter';
import { createIntentFromPlayer } from './intent';
import { createShellPlayback } from './playback';

const film: SavedReference = {
  id: 'film',
  providerId: 'p',
  routeType: 'movie',
  kind: 'asset',
  remoteId: 1,
  title: 'A film',
  subtitle: null,
  imageUrl: null,
  playlistId: 'P',
  seriesId: null,
  playbackUrl: 'http://media/film',
  playbackPosition: null,
  playbackDuration: null,
  updatedAt: '2026-01-01T00:00:00.000Z',
};
/**
 * Channels differ in both id and URL, the two values that `open` compares to tell whether a
 * channel is already playing.
 */
const channel = (id: string): SavedReference => ({
  ...film,
  id,
  routeType: 'live',
  playbackUrl: `http://media/${id}`,
});

/**
 * Joins a real navigator and history writer to a fake adapter, fake downloads and an array in
 * place of storage. `replaceState` sets the starting hash without adding a history entry, and it
 * runs before `createShellPlayback` notes the history length that `close` later measures against.
 */
function setUp(hash = '#/movies') {
  window.history.replaceState(null, '', hash);
  const written: SavedReference[] = [];
  const navigator = createNavigator({ onNavigate() {} });
  const adapter = { getProgressSnapshot: vi.fn(() => ({ currentTime: 60, duration: 7200 })) };
  const downloads = {
    updatePlaybackProgress: vi.fn(async () => true),
  };
  const history = createHistoryWriter({
    addHistory: async (reference) => {
      written.push(reference);
    },
    onChanged() {},
  });
  const onReturnToPage = vi.fn();
  const playback = createShellPlayback({ adapter, downloads, navigator, history, onReturnToPage });
  // Gives the key of the current session, as the player would send it with a report, or an empty
  // string when nothing plays.
  const key = () => {
    const session = playback.session.get();
    return session ? resolvePlaybackSessionKey(session) : '';
  };
  return { playback, navigator, adapter, downloads, written, onReturnToPage, key };
}

beforeEach(() => {
  // Only `Date` is faked, so promises and real timeouts still run. The clock stands still until a
  // test advances it.
  vi.useFakeTimers({ toFake: ['Date'] });
});

it('ignores a late report of the session before', () => {
  const { playback, key } = setUp();
  playback.open(film);
  const filmKey = key();
  vi.advanceTimersByTime(1);
  playback.open({ ...film, id: 'other' });
  // The report carries the first film's key, which no longer matches the open session, so it is
  // dropped before anything is stored.
  playback.reportProgress({ currentTime: 5000, duration: 7200 }, filmKey);
  expect(playback.session.get()?.resumePosition).toBe(0);
  playback.reportProgress({ currentTime: 30, duration: 7200 }, key());
  expect(playback.session.get()?.resumePosition).toBe(30);
});

it('closes once, with the final position', async () => {
  const { playback, written, onReturnToPage } = setUp();
  playback.open(film);
  playback.close();
  // The session is already null here, so this call returns before it reads a position or notifies
  // the page.
  playback.close();
  await Promise.resolve();
  // The null comes from the write in `open`, and 60 from the adapter's snapshot that `close`
  // reads.
  expect(written.map(({ playbackPosition }) => playbackPosition)).toEqual([null, 60]);
  expect(onReturnToPage).toHaveBeenCalledOnce();
});

it('closes although the final position can’t be read', () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { playback, adapter } = setUp();
  // `close` catches this error while reading the position, so it still goes on to clear the
  // session.
  adapter.getProgressSnapshot.mockImplementation(() => {
    throw new Error('gone');
  });
  playback.open(film);
  playback.close();
  expect(playback.session.get()).toBeNull();
});

it('follows a change of channel in the route, without a step in the history, and closes onto the list', () => {
  const { playback, navigator } = setUp('#/live/P/source/favorites');
  playback.open(channel('A'));
  // Opening the first channel leaves the route alone. Only a switch from one live channel to
  // another changes it.
  expect(window.location.hash).toBe('#/live/P/source/favorites');
  const entries = window.history.length;
  playback.open(channel('B'));
  expect(window.location.hash).toBe('#/live/P/B/player/source/favorites');
  expect(window.history.length).toBe(entries);
  expect(navigator.state.get().route).toMatchObject({ assetId: 'B', isPlayer: true });
  // The route already belongs to the player by now, so this switch must not overwrite the covered
  // route. That is still the list, to which `close` returns.
  playback.open(channel('C'));
  playback.close();
  expect(window.location.hash).toBe('#/live/P/source/favorites');
});

it('closes a channel from History straight onto History, not onto the list beneath it', () => {
  const { playback, navigator } = setUp('#/history');
  // The player has its own history entry here and no route is covered. The history is one longer
  // than at setup, which gives 1 + 1 = 2, so `close` steps back instead of navigating.
  navigator.navigateTo({ type: 'live', playlistId: 'P', assetId: 'A', isPlayer: true, source: 'history' });
  playback.open(channel('A'));
  // With `back` stubbed, the browser doesn't move. The History screen has to come from the parent
  // route that `close` hands to `stepBack`.
  const back = vi.spyOn(window.history, 'back').mockImplementation(() => {});
  playback.close();
  expect([navigator.state.get().screen, back.mock.calls.length]).toEqual(['history', 1]);
});

it('starts the playing channel again only when the player asks', () => {
  const { playback, key } = setUp('#/live/P');
  playback.open(channel('A'));
  const first = key();
  // Moves the clock, so that an unchanged key shows that the session was kept and not merely
  // rebuilt in the same millisecond.
  vi.advanceTimersByTime(1);
  playback.open(channel('A'));
  expect(key()).toBe(first);
  // An explicit intent skips the check for a channel that is already playing, so a new session
  // starts.
  playback.open(channel('A'), createIntentFromPlayer(channel('A'), ''));
  expect(key()).not.toBe(first);
});

it('keeps the position of a finished download with its task, not in History', async () => {
  const { playback, downloads, written, key } = setUp('#/downloads');
  playback.openDownload({
    id: 'task',
    referenceId: 'film',
    providerId: 'p',
    mediaKind: 'movie',
    title: 'A film',
    subtitle: null,
    imageUrl: null,
    status: 'completed',
    pauseReason: null,
    downloadedBytes: 1,
    totalBytes: 1,
    progress: 1,
    fileName: 'film.mp4',
    errorCode: null,
    createdAt: film.updatedAt,
    updatedAt: film.updatedAt,
    playbackPosition: 42,
    playbackDuration: 7200,
    recordingSessionId: null,
  });
  expect(playback.session.get()?.resumePosition).toBe(42);
  // The position is taken from the updated reference, where 50.5 has become 50. The duration goes
  // to the task straight from the snapshot, fraction included.
  playback.reportProgress({ currentTime: 50.5, duration: 7200.4 }, key());
  await Promise.resolve();
  expect(downloads.updatePlaybackProgress).toHaveBeenCalledWith({
    taskId: 'task',
    currentTime: 50,
    duration: 7200.4,
  });
  expect(written).toEqual([]);
});

it('remembers what covers a restored favourite, for the history entry that outlives it', async () => {
  const id = crypto.randomUUID();
  await library.assets.upsert(createAsset({ id, playlistId: 'mine', providerId: null }));
  const holders = (await listHoldersById(id)).filter(Boolean);
  setUp().playback.open({ ...film, id });
  // `open` doesn't wait for the holders to be remembered, so the test polls until their key exists
  // before it removes the asset.
  await expect.poll(() => library.adapter.listKeys(`qelvo:lock-holders:v1:${id}`)).toHaveLength(1);
  await library.assets.remove(id);
  // With the asset gone, the earlier holders must still be listed. Additional ones are allowed.
  expect(await listHoldersById(id)).toEqual(expect.arrayContaining(holders));
});
