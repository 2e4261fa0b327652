// @vitest-environment happy-dom
import type { SavedReference } from '@qelvo/library';
import { createPlaylist } from '@qelvo/library/testing';
import type { PlaybackAdapter } from '@qelvo/playback';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { onAppEvent } from '../events';
import { createShell, type Shell } from './createShell';

let shell: Shell;
let stop: () => void;
/** What the desktop app was told, one after another: whether anything streams. */
let announced: boolean[];

beforeEach(() => {
  document.body.innerHTML = '';
  announced = [];
  window.history.replaceState(null, '', '#/movies/P/A/source/favorites');
  shell = createShell({
    bridge: { bootstrap() {}, registerRemoteKeys() {}, requestAppExit() {} },
    playbackAdapter: {
      getProgressSnapshot: () => ({ currentTime: 0, duration: null }),
    } as PlaybackAdapter,
    downloads: {
      setPlaybackActive: async (isActive) => announced.push(isActive),
      updatePlaybackProgress: async () => true,
    },
    playlists: { getById: async (id) => createPlaylist({ id }) },
    userState: { addHistory: async () => {} },
    catalog: { onPlaylistsStored: () => () => true },
  });
  stop = shell.start();
});
afterEach(() => stop());

function press(key: string, target: EventTarget = document.body) {
  target.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
  return window.location.hash;
}

it('counts a playlist in the history as soon as it opens', async () => {
  const before = shell.userStateRevision.get();
  shell.navigator.navigateTo({ type: 'live', playlistId: 'P' });
  await expect.poll(() => shell.userStateRevision.get()).toBe(before + 1);
});

it('goes back to the parent page, step by step, until History and then the sidebar', () => {
  const steps = ['Escape', 'Backspace', 'Escape'].map((key) => press(key));
  expect(steps).toEqual(['#/movies/P/source/favorites', '#/favorites', '#/favorites']);
  expect(shell.navigator.state.get().focusArea).toBe('sidebar');
  document.body.innerHTML = '<div class="desktop-sidebar"><button></button></div>';
  document.querySelector('button')?.focus();
  expect([press('Escape'), press('Escape')]).toEqual(['#/history', '#/history']);
  expect(shell.navigator.state.get().focusArea).toBe('sidebar');
});

it('lets a screen close something of its own first', () => {
  const claim = onAppEvent('qelvo:content-back-request', (_detail, event) => event.preventDefault());
  expect(press('Escape')).toBe('#/movies/P/A/source/favorites');
  claim();
  expect(press('Escape')).toBe('#/movies/P/source/favorites');
});

it('closes the full guide, the page, the search in the list and the playlist, one by one', () => {
  const { navigator } = shell;
  navigator.update({ isFullEpgMode: true, listSearch: 'x' });
  const before = window.location.hash;
  expect(press('Escape')).toBe(before);
  expect(navigator.state.get().isFullEpgMode).toBe(false);
  // The guide was closed only a moment ago, so the next press does nothing.
  expect(press('Escape')).toBe(before);
  expect([1, 2, 3].map(() => [press('Escape'), navigator.state.get().listSearch])).toEqual([
    ['#/movies/P/source/favorites', 'x'],
    ['#/movies/P/source/favorites', ''],
    ['#/favorites', ''],
  ]);
});

it('leaves a text field first, and deletes in it', () => {
  document.body.innerHTML = '<input>';
  const field = document.querySelector('input');
  field?.focus();
  const before = press('Backspace', field ?? undefined);
  expect(document.activeElement).toBe(field);
  expect(press('Escape', field ?? undefined)).toBe(before);
  expect(document.activeElement).not.toBe(field);
  expect(press('Escape')).not.toBe(before);
});

it('stands aside while a dialog is open', () => {
  const before = window.location.hash;
  document.body.innerHTML = '<div class="app-shell__modal-overlay"></div>';
  expect(press('Escape')).toBe(before);
});

function pressWith(modifier: 'ctrlKey' | 'altKey', key: string) {
  window.dispatchEvent(
    new KeyboardEvent('keydown', { key, [modifier]: true, bubbles: true, cancelable: true }),
  );
  return window.location.hash;
}

it('reaches Search from everywhere, and leaves it with the shortcut for Back', () => {
  expect(pressWith('ctrlKey', 'k')).toBe('#/search');
  expect(pressWith('altKey', 'ArrowLeft')).toBe('#/history');
});

const film = {
  id: 'A',
  kind: 'asset',
  routeType: 'movie',
  playbackUrl: 'http://a.example',
} as SavedReference;

it('keeps the page in view beneath a player', async () => {
  document.body.innerHTML = '<label class="app-shell__desktop-route-search"><input></label>';
  const before = window.location.hash;
  shell.playback.open(film);
  expect([pressWith('ctrlKey', 'k'), press('Escape')]).toEqual([before, before]);
  pressWith('ctrlKey', 'f');
  await new Promise((resolve) => setTimeout(resolve));
  expect(document.activeElement).toBe(document.body);
});

it('lets downloads wait from the first stream to the last, previews of the full guide included', () => {
  shell.playback.open(film);
  shell.playback.close();
  shell.navigator.navigateTo({ type: 'live', playlistId: 'P' });
  expect(announced).toEqual([false, true, false]);
  shell.setFullEpgMode(true);
  shell.playback.open({ ...film, routeType: 'live' });
  shell.playback.close();
  expect(announced).toEqual([false, true, false, true]);
  shell.navigator.navigateTo('movies');
  expect(announced).toEqual([false, true, false, true, false]);
});

describe('the mouse', () => {
  const clickOn = (selector: string, detail: number) => {
    const click = new MouseEvent('click', { detail, bubbles: true, cancelable: true });
    document.querySelector(selector)?.dispatchEvent(click);
  };

  it('acts once for a double click, except where one presses many times', () => {
    document.body.innerHTML = '<button></button><b class="app-shell__parental-pin-key"></b>';
    const heard: string[] = [];
    for (const element of document.body.children) {
      element.addEventListener('click', (event) =>
        heard.push(`${element.localName}${(event as MouseEvent).detail}`),
      );
    }
    for (const detail of [1, 2, 3]) clickOn('button', detail);
    // The first click was on another control, so this second click must be ignored.
    clickOn('b', 2);
    for (const detail of [1, 2]) clickOn('b', detail);
    // A click that comes from a key press has the `detail` 0.
    for (const detail of [0, 0]) clickOn('button', detail);
    expect(heard.join(' ')).toBe('button1 b1 b2 button0 button0');
  });

  it('goes back by its side button as by Escape, and never out of the page', () => {
    const press = (button: number) =>
      document.body.dispatchEvent(new MouseEvent('mouseup', { button, bubbles: true, cancelable: true }));
    expect([press(3), window.location.hash]).toEqual([false, '#/movies/P/source/favorites']);
    expect([press(4), window.location.hash]).toEqual([false, '#/movies/P/source/favorites']);
  });

  it('opens nothing that is dropped on the page', () => {
    document.body.innerHTML = '<p></p><input>';
    const drop = (selector: string, type: string) => {
      const dataTransfer = new DataTransfer();
      dataTransfer.setData(type, 'http://a.example');
      const event = new Event('drop', { bubbles: true, cancelable: true });
      return document.querySelector(selector)?.dispatchEvent(Object.assign(event, { dataTransfer }));
    };
    expect([drop('p', 'text/plain'), drop('input', 'Files'), drop('input', 'text/plain')]).toEqual([
      false,
      false,
      true,
    ]);
  });
});
