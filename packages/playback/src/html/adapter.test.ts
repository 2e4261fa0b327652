// @vitest-environment happy-dom
import { afterEach, describe, expect, it, vi } from 'vitest';
import type { PlaybackProgressSnapshot, PlaybackSession } from '../contracts';
import { createHtmlPlaybackAdapter } from './adapter';
import type { HtmlPlaybackOptions } from './options';
import { createTestSession } from './testing/session';

const settle = () => new Promise((resolve) => setTimeout(resolve));
const channel = createTestSession('http://panel.example/live/u/secret/7.ts');
const film = createTestSession('http://panel.example/movie/u/secret/7.mp4', {
  isLive: false,
  resumePosition: 120,
});
const extensionOf = (url: string | null) => url?.split('.').at(-1);

/**
 * Mounts an adapter on a fake element with fake players. `steps` lists what was loaded: "hls m3u8" means that
 * the HLS player has loaded a URL that ends in ".m3u8".
 */
async function mount(
  session: PlaybackSession,
  options: HtmlPlaybackOptions = {},
  canPlay: CanPlayTypeResult = 'maybe',
) {
  const steps: string[] = [];
  let failPlayer = () => {};
  const media = {
    error: null as object | null,
    duration: Number.NaN,
    currentTime: 0,
    readyState: 0,
    ended: false,
  };
  const video = document.createElement('video');
  for (const name of Object.keys(media))
    Object.defineProperty(video, name, {
      get: () => Reflect.get(media, name),
      set: (value) => Reflect.set(media, name, value),
    });
  Object.defineProperty(video, 'src', { set: (url) => steps.push(`element ${extensionOf(url)}`) });
  video.load = () => Object.assign(media, { error: null, currentTime: 0, readyState: 0 });
  video.canPlayType = () => canPlay;
  const play = vi.spyOn(video, 'play').mockResolvedValue();

  vi.stubGlobal(
    '__QELVO_TEST_HLS_CONSTRUCTOR__',
    class {
      static isSupported = () => true;
      static Events = { ERROR: 'error' };
      on(name: string, listener: (name: string, data: object) => void) {
        if (name === 'error') failPlayer = () => listener(name, { fatal: true });
      }
      attachMedia() {}
      loadSource = (url: string) => steps.push(`hls ${extensionOf(url)}`);
      destroy = () => steps.push('hls ends');
    },
  );
  vi.stubGlobal('__QELVO_TEST_MPEGTS_NAMESPACE__', {
    isSupported: () => true,
    getFeatureList: () => ({ mseLivePlayback: true }),
    BaseLoader: class {},
    Events: {},
    ErrorTypes: { NETWORK_ERROR: 'network' },
    ErrorDetails: {},
    createPlayer: ({ url }: { url: string }) => ({
      on(_name: string, listener: (type: string, detail: string) => void) {
        failPlayer = () => listener('network', 'gone');
      },
      attachMediaElement() {},
      load: () => steps.push(`mpegts ${extensionOf(url)}`),
      destroy: () => steps.push('mpegts ends'),
    }),
  });

  const log = vi.spyOn(console, 'warn').mockReturnValue();
  const statuses: string[] = [];
  const reports: PlaybackProgressSnapshot[] = [];
  const adapter = createHtmlPlaybackAdapter({
    enableProtocolRetry: false,
    probeVodMetadata: false,
    enableContainerSubtitleExtraction: false,
    ...options,
  });
  adapter.mount({
    session,
    host: { video, surface: null },
    onStatusChange: (status) => statuses.push(status),
    onProgress: (snapshot) => reports.push(snapshot),
  });
  await settle();

  const send = (name: string, change: Partial<typeof media> = {}) => {
    Object.assign(media, change);
    video.dispatchEvent(new Event(name));
    return settle();
  };
  return {
    ...{ adapter, video, media, play, steps, statuses, reports, log, send },
    failElement: (code = 4) => send('error', { error: { code, message: '' } }),
    failPlayer() {
      failPlayer();
      return settle();
    },
  };
}

afterEach(() => vi.unstubAllGlobals());

describe('a source that fails', () => {
  it('goes through the players, each ended before the next, and is given up once', async () => {
    const { steps, statuses, log, send, failElement, failPlayer } = await mount(channel);
    await failElement();
    await send('playing');
    await failPlayer();
    await failPlayer();
    await failElement();
    await failPlayer();
    await failPlayer();
    expect(steps).toEqual([
      ...['element ts', 'mpegts ts', 'mpegts ends', 'mpegts ts', 'mpegts ends'],
      ...['element m3u8', 'hls m3u8'],
    ]);
    expect(statuses.filter((status) => status === 'error')).toHaveLength(1);
    expect(JSON.stringify(log.mock.calls)).not.toContain('secret');
  });

  it('is not given to the MPEG-TS player again if it never played there', async () => {
    const { steps, failElement, failPlayer } = await mount(channel);
    await failElement();
    await failPlayer();
    expect(steps).toEqual(['element ts', 'mpegts ts', 'mpegts ends', 'element m3u8']);
  });

  it('starts no player that was still loading when the mount ended', async () => {
    const { adapter, steps, statuses, failElement } = await mount(channel);
    const failure = failElement();
    adapter.unmount();
    await failure;
    expect(steps).toEqual(['element ts']);
    expect(statuses).toEqual(['loading']);
  });

  it('is loaded once more where the film stood, if that is asked for', async () => {
    const { media, statuses, send, failElement } = await mount(film, { enableErrorResumeReplay: true });
    await send('loadedmetadata', { duration: 3600, readyState: 1 });
    await send('timeupdate', { currentTime: 605.8 });
    await failElement(2);
    await send('loadedmetadata', { readyState: 1 });
    expect([media.currentTime, statuses.at(-1)]).toEqual([605, 'loading']);
    await failElement(2);
    expect(statuses.at(-1)).toBe('error');
  });
});

it('does not make a channel wait for an element that says it cannot play MPEG-TS', async () => {
  const { steps } = await mount(channel, {}, '');
  expect(steps).toEqual(['mpegts ts']);
});

it('gives an HLS address to the preferred player alone', async () => {
  const session = createTestSession('http://panel.example/7.m3u8');
  const { adapter, steps } = await mount(session, { preferHlsPlayerForHls: true });
  adapter.unmount();
  expect(steps).toEqual(['hls m3u8', 'hls ends']);
});

it('resumes a film once, and reports it every 15 seconds and at its end', async () => {
  const { adapter, media, reports, send } = await mount(film);
  await send('loadedmetadata', { duration: 200.4, readyState: 1 });
  expect(media.currentTime).toBe(120);
  await send('timeupdate', { currentTime: 134 });
  await send('timeupdate', { currentTime: 135 });
  await send('loadedmetadata');
  adapter.seekBy(1000);
  expect(media.currentTime).toBe(199);
  await send('ended', { ended: true });
  expect(reports).toMatchObject([
    { currentTime: 135, completed: false },
    { currentTime: 199, completed: true },
  ]);
});

it('keeps the position of a film that is closed before it has loaded', async () => {
  const { adapter, reports } = await mount(film);
  adapter.unmount();
  expect(reports).toMatchObject([{ currentTime: 120 }]);
});

it.each([
  { mutedPlayback: false, requests: 3, status: 'loading' },
  { mutedPlayback: true, requests: 1, status: 'paused' },
])('tries a refused start again without sound: %o', async ({ mutedPlayback, requests, status }) => {
  const { adapter, video, play, statuses } = await mount(channel, { mutedPlayback });
  play.mockClear().mockRejectedValueOnce(new DOMException('No gesture', 'NotAllowedError'));
  await adapter.play();
  expect([play.mock.calls.length, video.muted, statuses.at(-1)]).toEqual([requests, mutedPlayback, status]);
});
