// @vitest-environment happy-dom

import type { DownloadTask, RecordingStartRequest } from '@qelvo/bridge';
import type { SavedReference } from '@qelvo/library';
import {
  createPlaybackSession,
  type PlaybackAdapter,
  type PlaybackMountInput,
  type PlaybackSession,
} from '@qelvo/playback';
import {
  type AppSpatialNavigationController,
  type DesktopDownloadsClient,
  DesktopDownloadsProvider,
  emptySnapshot,
} from '@qelvo/shell';
import { act, render, t } from '@qelvo/shell/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { PlaybackOverlay } from './PlaybackOverlay';
import { useControlsVisibility } from './useControlsVisibility';
import { usePlayerKeys } from './usePlayerKeys';

const film: SavedReference = {
  id: 'film',
  providerId: 'p',
  routeType: 'movie',
  kind: 'asset',
  remoteId: 1,
  title: 'The Long Tide',
  subtitle: null,
  imageUrl: null,
  playlistId: null,
  seriesId: null,
  playbackUrl: 'http://media/film',
  playbackPosition: 30,
  playbackDuration: 3600,
  updatedAt: '2026-01-01T00:00:00.000Z',
};
const channel: SavedReference = { ...film, id: 'channel', routeType: 'live' };

function createSession(reference: SavedReference, startedAt = 'now'): PlaybackSession {
  const session = createPlaybackSession(reference, startedAt);
  if (!session) throw new Error('The reference must be playable.');
  return session;
}

function createAdapter() {
  let volume = 40;
  const mounted: PlaybackMountInput[] = [];
  const adapter = {
    getCapabilities: () => ({ volumeControl: true }),
    mount: (input: PlaybackMountInput) => void mounted.push(input),
    unmount: vi.fn(),
    play: vi.fn(async () => {}),
    toggle: vi.fn(async () => {}),
    seekBy: vi.fn(),
    getVolume: () => volume,
    setVolume(next: number) {
      volume = next;
      return true;
    },
  };
  return { ...adapter, mounted, playback: adapter as unknown as PlaybackAdapter };
}

const spatialNavigation = {
  resume() {},
  move: () => false,
  setPlaybackActive() {},
  setPlaybackSheetActive() {},
} as unknown as AppSpatialNavigationController;

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const wait = (ms: number) => act(async () => void (await vi.advanceTimersByTimeAsync(ms)));
const query = <T extends Element = HTMLElement>(selector: string) => document.querySelector<T>(selector);
const click = (selector: string) =>
  act(async () => {
    const element = query(selector);
    if (!element) throw new Error(`Nothing to click: ${selector}`);
    element.click();
  });

async function press(key: string, init: KeyboardEventInit = {}) {
  const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...init });
  act(() => void (document.activeElement ?? document.body).dispatchEvent(event));
  await wait(100);
}

async function show(reference: SavedReference, client: Partial<DesktopDownloadsClient> = {}) {
  const adapter = createAdapter();
  const onClose = vi.fn();
  const onProgress = vi.fn();
  const downloads = {
    getSnapshot: async () => emptySnapshot,
    subscribe: () => () => undefined,
    ...client,
  } as DesktopDownloadsClient;
  const onError = () => undefined;
  const { rerender } = render(null);
  const draw = (session: PlaybackSession) =>
    act(async () =>
      rerender(
        <DesktopDownloadsProvider client={downloads} onError={onError} onPlayTask={onError}>
          <PlaybackOverlay
            session={session}
            routeLabel=""
            bridgeId="desktop"
            t={t}
            playbackAdapter={adapter.playback}
            spatialNavigation={spatialNavigation}
            onClose={onClose}
            onProgress={onProgress}
            onPlayReference={() => undefined}
          />
        </DesktopDownloadsProvider>,
      ),
    );
  await draw(createSession(reference));
  await wait(100);
  return { adapter, onClose, onProgress, draw };
}

const areControlsHidden = () => query('.app-playback__controls-row--hidden') !== null;
const focusedClass = () => document.activeElement?.className ?? '';

it('mounts once for each playback, and reports progress under the key of its own', async () => {
  const { adapter, onProgress, draw } = await show(film);
  const snapshot = { currentTime: 61, duration: 3600 };
  await act(async () => adapter.mounted[0]?.onProgress(snapshot));
  expect(query('.app-playback__progress')?.textContent).toBe('1:011:00:00');

  // What the shell makes of that progress is the same playback.
  await draw({ ...createSession(film), resumePosition: 61 });
  expect(adapter.mounted).toHaveLength(1);
  await draw(createSession(film, 'later'));
  expect(adapter.mounted).toHaveLength(2);
  expect(adapter.unmount).toHaveBeenCalledOnce();

  await act(async () => adapter.mounted[0]?.onProgress(snapshot));
  expect(onProgress.mock.lastCall).toEqual([snapshot, 'now|film']);
});

it('hides the controls after a while and brings them back with the focus', async () => {
  await show(film);
  await wait(5000);
  expect(areControlsHidden()).toBe(true);
  act(() => (document.activeElement as HTMLElement).blur());
  await press('ArrowLeft');
  expect(areControlsHidden()).toBe(false);
  expect(focusedClass()).toContain('app-playback__control-play');
});

it('moves among the controls and seeks from the progress bar', async () => {
  const { adapter } = await show(film);
  await press('ArrowRight');
  await press('Enter');
  await press('ArrowDown');
  await press('ArrowLeft');
  await press('ArrowUp');
  expect(adapter.seekBy.mock.calls).toEqual([[10], [-10]]);
  expect(focusedClass()).toContain('app-playback__control-play');
});

it('pauses by keys, but not by the one that opened the player or woke the controls', async () => {
  const { adapter } = await show(film);
  await press('Enter', { repeat: true });
  expect(adapter.toggle).not.toHaveBeenCalled();
  await press('Enter');
  await press('MediaPlayPause');
  expect(adapter.toggle).toHaveBeenCalledTimes(2);
  await wait(5000);
  act(() => (document.activeElement as HTMLElement).blur());
  await press('Enter');
  expect(adapter.toggle).toHaveBeenCalledTimes(2);
  expect(areControlsHidden()).toBe(false);
});

it('leaves the keys to a dialog above it', async () => {
  const { onClose } = await show(film);
  const dialog = document.body.appendChild(document.createElement('div'));
  dialog.className = 'app-shell__modal-overlay';
  await press('Escape');
  expect(onClose).not.toHaveBeenCalled();
  dialog.remove();
  await press('Backspace');
  expect(onClose).toHaveBeenCalledOnce();
});

it('gives the keys to what is open above the controls, which stay meanwhile', async () => {
  const layer = { close: vi.fn(), takeFocus: vi.fn(), moveFocus: vi.fn(), activate: vi.fn() };
  const onClose = vi.fn();
  const { playback } = createAdapter();
  function Player() {
    const isVisible = useControlsVisibility({ rootRef: { current: null }, isHeld: false, layer });
    usePlayerKeys({
      isLive: false,
      playbackAdapter: playback,
      spatialNavigation,
      onClose,
      layer,
    });
    return isVisible && 'controls';
  }
  render(<Player />);
  for (const key of ['ArrowUp', 'Enter', 'Escape']) await press(key);
  await wait(10_000);
  expect([layer.moveFocus, layer.activate, layer.close].map(({ mock }) => mock.calls)).toEqual([
    [['up']],
    [[]],
    [[]],
  ]);
  expect(onClose).not.toHaveBeenCalled();
  expect(document.body.textContent).toBe('controls');
});

it('tells of an error until someone tries again', async () => {
  const { adapter } = await show(film);
  await wait(5000);
  await act(async () => adapter.mounted[0]?.onStatusChange('error'));
  await wait(10_000);
  expect(areControlsHidden()).toBe(false);
  await click('.app-playback__error-group button');
  expect(adapter.play).toHaveBeenCalledOnce();
  // The press was for the button, not for the picture.
  expect(adapter.toggle).not.toHaveBeenCalled();
});

it('returns from silence to the volume that was heard last, also in the next film', async () => {
  const { adapter, draw } = await show(film);
  await click('.app-playback__volume-mute');
  expect(adapter.getVolume()).toBe(0);
  await draw(createSession({ ...film, id: 'another' }));
  await click('.app-playback__volume-mute');
  expect(adapter.getVolume()).toBe(40);
});

it('starts one recording at a time and stops the one that runs', async () => {
  const task = { id: 't', mediaKind: 'recording', status: 'recording', recordingSessionId: 'channel' };
  let answer: () => void = () => undefined;
  const startRecording = vi.fn(
    (_request: RecordingStartRequest) =>
      new Promise<{ ok: true; task: DownloadTask }>((resolve) => {
        answer = () => resolve({ ok: true, task: task as DownloadTask });
      }),
  );
  const stopRecording = vi.fn(async () => ({ ok: true, task: task as DownloadTask }) as const);
  await show({ ...channel, title: ' ' }, { startRecording, stopRecording });
  const record = '.app-playback__utilities button';
  await click(record);
  await click(record);
  expect(startRecording).toHaveBeenCalledOnce();
  expect(startRecording.mock.lastCall?.[0]).toMatchObject({ sessionId: 'channel', channelTitle: 'Qelvo' });
  await act(async () => answer());
  expect(query(record)?.getAttribute('aria-pressed')).toBe('true');
  await click(record);
  expect(stopRecording).toHaveBeenCalledWith('channel');
});
