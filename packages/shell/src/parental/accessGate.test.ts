// @vitest-environment happy-dom
import {
  type Asset,
  appLibraryDatabase as library,
  type Playlist,
  type SavedReference,
} from '@qelvo/library';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createParentalAccess } from './accessGate';
import { disableParentalControl, setParentalControlPin } from './controlState';

let now = 1_000_000;
beforeEach(async () => {
  now += 60_000;
  vi.spyOn(Date, 'now').mockImplementation(() => now);
  await library.playlists.upsertMany(
    ['one', 'two', 'open'].map((id) => ({ id, isProtected: id !== 'open' }) as Playlist),
  );
  await setParentalControlPin('1234');
});
afterEach(() => disableParentalControl({ clearProtectionFlags: false }));

/** Each request for the PIN gets the next of `answers`. */
function openScreen(...answers: (string | null)[]) {
  const requestPin = vi.fn(async () => answers.shift() ?? null);
  return { ...createParentalAccess(requestPin), requestPin };
}

it('asks for locked playlists only, and takes only the right PIN', async () => {
  const screen = openScreen('9999', '1234');
  expect(await screen.ensurePlaylistAccess('open')).toBe(true);
  expect(screen.requestPin).not.toHaveBeenCalled();
  expect(await screen.ensurePlaylistAccess('one')).toBe(false);
  expect(await screen.ensurePlaylistAccess('two')).toBe(true);
});

it('asks for what no lock covers while it is on, and every time', async () => {
  const screen = openScreen('1234', '1234');
  expect([await screen.ensurePinAccess(), await screen.ensurePinAccess()]).toEqual([true, true]);
  expect(screen.requestPin).toHaveBeenCalledTimes(2);
  await disableParentalControl({ clearProtectionFlags: false });
  expect(await screen.ensurePinAccess()).toBe(true);
  expect(screen.requestPin).toHaveBeenCalledTimes(2);
});

it('lets no unlocked playlist stand in for the PIN where no lock covers', async () => {
  const screen = openScreen('1234');
  await screen.ensurePlaylistAccess('one');
  expect(await screen.ensurePinAccess()).toBe(false);
});

it('lets nothing play once the person has left the page', async () => {
  const reference = { id: 'film', playlistId: 'open', routeType: 'movie' } as SavedReference;
  const { ensureReferenceAccess } = openScreen();
  expect(await ensureReferenceAccess(reference)).toBe(true);
  const answer = ensureReferenceAccess(reference);
  window.location.hash = '#/elsewhere';
  expect(await answer).toBe(false);
});

it('refuses silently for 800 ms after a refusal', async () => {
  const screen = openScreen(null, '1234');
  expect(await screen.ensurePlaylistAccess('one')).toBe(false);
  now += 799;
  expect(await screen.ensurePlaylistAccess('one')).toBe(false);
  expect(screen.requestPin).toHaveBeenCalledOnce();
  now += 1;
  expect(await screen.ensurePlaylistAccess('one')).toBe(true);
});

it('keeps a playlist unlocked while the screen shows it', async () => {
  const screen = openScreen('1234');
  const film = { id: 'film', isProtected: true, playlistId: 'one' } as Asset;
  await screen.ensurePlaylistAccess('one');
  screen.setActivePlaylistScope('one');
  expect(await screen.ensureItemAccess(film)).toBe(true);
  screen.setActivePlaylistScope(null);
  expect(await screen.ensureItemAccess(film)).toBe(false);
  expect(screen.requestPin).toHaveBeenCalledTimes(2);
});

it('asks again for the next playlist', async () => {
  const screen = openScreen('1234');
  await screen.ensurePlaylistAccess('one');
  screen.setActivePlaylistScope('two');
  expect(await screen.ensurePlaylistAccess('two')).toBe(false);
  expect(screen.requestPin).toHaveBeenCalledTimes(2);
});

it('hands an unlock over to one other screen, within 4 s', async () => {
  const unlock = () => openScreen('1234').ensurePlaylistAccess('one');
  await unlock();
  now += 3999;
  expect(await openScreen().ensurePlaylistAccess('two')).toBe(false);
  expect(await openScreen().ensurePlaylistAccess('one')).toBe(true);
  expect(await openScreen().ensurePlaylistAccess('one')).toBe(false);
  await unlock();
  now += 4000;
  expect(await openScreen().ensurePlaylistAccess('one')).toBe(false);
});

it('asks once for everything that is wanted at the same time', async () => {
  const screen = openScreen('1234');
  const answers = await Promise.all(['one', 'two', 'one'].map(screen.ensurePlaylistAccess));
  expect(answers).toEqual([true, true, true]);
  expect(screen.requestPin).toHaveBeenCalledOnce();
});

it('forgets what was unlocked when the lock is turned off', async () => {
  const screen = openScreen('1234');
  const stop = screen.start();
  await screen.ensurePlaylistAccess('one');
  expect(screen.isPlaylistScopeUnlocked('one')).toBe(true);
  await disableParentalControl({ clearProtectionFlags: false });
  expect(screen.isPlaylistScopeUnlocked('one')).toBe(false);
  stop();
});
