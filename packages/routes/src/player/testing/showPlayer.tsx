import type { SavedReference } from '@qelvo/library';
import {
  createPlaybackSession,
  type PlaybackAdapter,
  type PlaybackMountInput,
  type PlaybackProgressSnapshot,
  type PlaybackSession,
  type PlaybackTrack,
} from '@qelvo/playback';
import {
  type AppSpatialNavigationController,
  type DesktopDownloadsClient,
  DesktopDownloadsProvider,
  emptySnapshot,
  type PlayReference,
} from '@qelvo/shell';
import { act, render, t } from '@qelvo/shell/testing';
import { afterEach, beforeEach, vi } from 'vitest';
import { PlaybackOverlay } from '../PlaybackOverlay';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

export const film: SavedReference = {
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
export const channel: SavedReference = { ...film, id: 'channel', routeType: 'live', playbackDuration: null };

export function createSession(reference: SavedReference, startedAt = 'now'): PlaybackSession {
  const session = createPlaybackSession(reference, startedAt);
  if (!session) throw new Error('The reference must be playable.');
  return session;
}

function createAdapter() {
  const engine = {
    volume: 40,
    snapshot: { currentTime: 30, duration: 3600 } as PlaybackProgressSnapshot,
    tracks: [] as PlaybackTrack[],
  };
  const mounted: PlaybackMountInput[] = [];
  const list = (kind: PlaybackTrack['kind']) => engine.tracks.filter((track) => track.kind === kind);
  const select = (kind: PlaybackTrack['kind'], id: string | null) => {
    for (const track of list(kind)) Object.assign(track, { enabled: track.id === id });
    return true;
  };
  return {
    engine,
    mounted,
    getCapabilities: () => ({ volumeControl: true, subtitles: true, audioTrackSwitch: true }),
    mount(input: PlaybackMountInput) {
      mounted.push(input);
      input.onStatusChange('loading');
    },
    unmount: vi.fn(),
    play: vi.fn(async () => {}),
    toggle: vi.fn(async () => {}),
    seekBy: vi.fn(),
    getProgressSnapshot: () => engine.snapshot,
    getSubtitleTracks: () => list('subtitle'),
    ensureSubtitleTracks: vi.fn(async () => list('subtitle')),
    setSubtitleTrack: vi.fn((id: string | null) => select('subtitle', id)),
    getAudioTracks: () => list('audio'),
    setAudioTrack: vi.fn((id: string) => select('audio', id)),
    getVolume: () => engine.volume,
    setVolume(next: number) {
      engine.volume = next;
      return true;
    },
  };
}

const spatialNavigation = {
  resume() {},
  move: () => false,
  setPlaybackActive() {},
  setPlaybackSheetActive() {},
} as unknown as AppSpatialNavigationController;

export const wait = (ms: number) => act(async () => void (await vi.advanceTimersByTimeAsync(ms)));
export const query = (selector: string) => document.querySelector<HTMLElement>(selector);
export const readFocused = () =>
  document.activeElement?.getAttribute('aria-label') ?? document.activeElement?.textContent;

export async function press(key: string, init: KeyboardEventInit = {}) {
  const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...init });
  act(() => void (document.activeElement ?? document.body).dispatchEvent(event));
  await wait(100);
}

/** Draws the player with an engine that does only what the test tells it. Time passes only in `wait`. */
export async function showPlayer(reference: SavedReference, client: Partial<DesktopDownloadsClient> = {}) {
  const adapter = createAdapter();
  const calls = { onClose: vi.fn(), onProgress: vi.fn(), onPlayReference: vi.fn<PlayReference>() };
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
            {...calls}
            session={session}
            routeLabel=""
            bridgeId="desktop"
            t={t}
            playbackAdapter={adapter as unknown as PlaybackAdapter}
            spatialNavigation={spatialNavigation}
          />
        </DesktopDownloadsProvider>,
      ),
    );
  /** Passes the latest playback's callbacks to `tell`, which calls them as the engine would. */
  const report = (tell: (input: PlaybackMountInput) => void) =>
    act(async () => adapter.mounted.slice(-1).forEach(tell));

  await draw(createSession(reference));
  await wait(100);
  return { ...calls, adapter, draw, report };
}
