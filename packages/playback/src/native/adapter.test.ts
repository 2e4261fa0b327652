// @vitest-environment happy-dom
import type {
  DesktopBridge,
  NativePlayerAnswer,
  NativePlayerEvent,
  NativePlayerOpenRequest,
  NativePlayerTrack,
} from '@qelvo/bridge';
import type { SavedReference } from '@qelvo/library';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { PlaybackMountInput } from '../contracts';
import { createPlaybackSession } from '../session';
import { createDesktopPlaybackAdapter } from './adapter';

const film: SavedReference = {
  id: 'xtream:p:movie:asset:7',
  providerId: 'p',
  routeType: 'movie',
  kind: 'asset',
  remoteId: 7,
  title: 'The Long Tide',
  subtitle: null,
  imageUrl: null,
  playlistId: null,
  seriesId: null,
  playbackUrl: 'http://panel.example/movie/7.mp4',
  playbackPosition: 30,
  playbackDuration: 3600,
  updatedAt: '2026-01-01T00:00:00.000Z',
};
const channel: SavedReference = { ...film, id: 'xtream:p:live:asset:1', routeType: 'live', title: '  ' };

const track: NativePlayerTrack = {
  id: '1',
  kind: 'video',
  title: null,
  language: null,
  codec: 'h264',
  selected: true,
  external: false,
};

/** Creates a fake of the desktop app's bridge. The test itself answers each `mpvOpen`. */
function createHost() {
  const opens: { request: NativePlayerOpenRequest; answer(value: NativePlayerAnswer): void }[] = [];
  const calls: string[] = [];
  let listener: (event: NativePlayerEvent) => void = () => undefined;
  const ok = async () => ({ ok: true }) as const;
  const bridge = {
    mpvAvailable: async () => true,
    mpvOpen: (request) =>
      new Promise((answer) => {
        opens.push({ request, answer });
      }),
    mpvClose: (sessionId) => {
      calls.push(`close ${sessionId}`);
      return ok();
    },
    mpvCommand: ({ command }) => {
      calls.push(command.action);
      return ok();
    },
    mpvSetSurface: ({ visible }) => {
      calls.push(visible ? 'show' : 'hide');
      return ok();
    },
    onMpvEvent: (next) => {
      listener = next;
      return () => undefined;
    },
  } satisfies Partial<DesktopBridge>;
  return {
    bridge: bridge as unknown as DesktopBridge,
    opens,
    calls,
    send: (event: NativePlayerEvent) => listener(event),
  };
}

function createMount(reference: SavedReference) {
  const surface = document.createElement('div');
  surface.getBoundingClientRect = () => new DOMRect(0, 0, 1280, 720);
  const session = createPlaybackSession(reference);
  if (!session) throw new Error('The reference must be playable.');
  const onStatusChange = vi.fn();
  const input: PlaybackMountInput = {
    session,
    host: { video: null, surface },
    onStatusChange,
    onProgress: vi.fn(),
  };
  return { input, onStatusChange };
}

const settle = () => new Promise((resolve) => setTimeout(resolve));

describe('native player adapter', () => {
  let host: ReturnType<typeof createHost>;
  let adapter: ReturnType<typeof createDesktopPlaybackAdapter>;

  beforeEach(() => {
    host = createHost();
    adapter = createDesktopPlaybackAdapter(() => host.bridge);
  });

  const openedRequest = (index: number) => {
    const opened = host.opens[index];
    if (!opened) throw new Error(`The host was not asked for opening ${index}.`);
    return opened;
  };

  it('asks the provider for a film that was stored with a URL of an earlier start of the app', async () => {
    const playbackUrl = `http://127.0.0.1:4711/request/a-Key_?url=${encodeURIComponent(String(film.playbackUrl))}&ref=x`;
    adapter.mount(createMount({ ...film, playbackUrl }).input);
    await settle();
    expect(openedRequest(0).request.url).toBe(film.playbackUrl);
  });

  it('lets a toggle during the opening join it, and plays', async () => {
    adapter.mount(createMount(film).input);
    await settle();
    const toggled = adapter.toggle();
    await settle();
    expect(host.opens).toHaveLength(1);
    openedRequest(0).answer({ ok: true });
    await toggled;
    expect(host.calls).toContain('play');
    expect(host.calls).not.toContain('toggle');
  });

  it('closes a session that opened after its mount had gone, and reports nothing', async () => {
    const { input, onStatusChange } = createMount(film);
    adapter.mount(input);
    await settle();
    adapter.unmount();
    onStatusChange.mockClear();
    host.calls.length = 0;
    openedRequest(0).answer({ ok: true });
    await settle();
    expect(host.calls).toContain(`close ${openedRequest(0).request.sessionId}`);
    expect(onStatusChange).not.toHaveBeenCalled();
  });

  it.each([
    { name: 'a film after a lost connection', reference: film, reason: 'error', position: 61.5 },
    { name: 'a film after its end', reference: film, reason: 'eof', position: 0 },
    { name: 'a channel after a lost connection', reference: channel, reason: 'error', position: 0 },
  ] as const)('opens $name again at $position', async ({ reference, reason, position }) => {
    const { input, onStatusChange } = createMount(reference);
    adapter.mount(input);
    await settle();
    const first = openedRequest(0);
    first.answer({ ok: true });
    await settle();
    const { sessionId } = first.request;
    host.send({ sessionId, type: 'progress', currentTime: 61.5, duration: 3600 });
    host.send({ sessionId, type: 'ended', reason });
    const retried = adapter.play();
    await settle();
    const second = openedRequest(1);
    expect(second.request).toMatchObject({ resumePosition: position, playbackSessionId: reference.id });
    second.answer({ ok: true });
    await retried;
    // The desktop app still reports the end of the replaced session. This must not change the new one.
    host.send({ sessionId, type: 'ended', reason: 'stopped' });
    expect(onStatusChange.mock.lastCall).toEqual(['loading']);
  });

  it('plays a channel on when its server hangs up, unless that happens at once', async () => {
    const { input, onStatusChange } = createMount(channel);
    adapter.mount(input);
    await settle();
    const first = openedRequest(0);
    first.answer({ ok: true });
    await settle();
    host.send({ sessionId: first.request.sessionId, type: 'progress', currentTime: 600, duration: 610 });
    adapter.setAudioTrack('2');
    host.send({ sessionId: first.request.sessionId, type: 'ended', reason: 'eof' });
    await settle();
    const second = openedRequest(1);
    host.calls.length = 0;
    second.answer({ ok: true });
    await settle();
    expect(host.calls).toContain('set-track');
    expect(onStatusChange.mock.lastCall).toEqual(['loading']);
    host.send({ sessionId: second.request.sessionId, type: 'ended', reason: 'eof' });
    await settle();
    expect(onStatusChange.mock.lastCall).toEqual(['error']);
    expect(host.opens).toHaveLength(2);
  });

  it.each([
    {
      name: 'a film that opens without a picture',
      events: [
        { type: 'tracks', tracks: [track] },
        { type: 'ended', reason: 'error' },
      ],
      position: 0,
    },
    {
      name: 'a film that is refused where it was left',
      events: [
        { type: 'tracks', tracks: [track] },
        { type: 'progress', currentTime: 30, duration: 3600 },
        { type: 'ended', reason: 'error' },
      ],
      position: 0,
    },
    {
      name: 'a film that never opens',
      events: [
        { type: 'tracks', tracks: [] },
        { type: 'ended', reason: 'error' },
      ],
      position: 30,
    },
    {
      name: 'a notice',
      events: [
        { type: 'tracks', tracks: [track] },
        { type: 'progress', currentTime: 5, duration: 5 },
        { type: 'ended', reason: 'eof' },
      ],
      position: 30,
    },
  ] as const)(
    'after $name, begins at $position and still keeps the place for the history',
    async ({ events, position }) => {
      const { input } = createMount(film);
      adapter.mount(input);
      for (const tried of [0, 1]) {
        await settle();
        const { request, answer } = openedRequest(tried);
        expect(request.resumePosition).toBe(tried === 0 ? 30 : position);
        answer({ ok: true });
        await settle();
        for (const event of events) host.send({ sessionId: request.sessionId, ...event });
        expect(adapter.getProgressSnapshot()).toMatchObject({ currentTime: 30, duration: 3600 });
        void adapter.play();
      }
    },
  );

  it('says that a refusal may pass, unless the last stream ended long ago', async () => {
    const now = vi.spyOn(performance, 'now').mockReturnValue(0);
    const { input, onStatusChange } = createMount(film);
    adapter.mount(input);
    const fail = async (index: number, events: readonly object[] = []) => {
      await settle();
      const { sessionId } = openedRequest(index).request;
      for (const event of [...events, { type: 'ended', reason: 'error', isRefused: true }])
        host.send({ sessionId, ...event } as NativePlayerEvent);
      return onStatusChange.mock.lastCall;
    };
    expect(await fail(0, [{ type: 'tracks', tracks: [track] }])).toEqual(['error']);
    now.mockReturnValue(14_000);
    void adapter.play();
    expect(await fail(1)).toEqual(['refused']);
    now.mockReturnValue(16_000);
    void adapter.play();
    expect(await fail(2)).toEqual(['error']);
    expect(host.opens.map(({ request }) => request.resumePosition)).toEqual([30, 0, 0]);
  });

  it('goes back from the end of a film', async () => {
    adapter.mount(createMount(film).input);
    await settle();
    const { request, answer } = openedRequest(0);
    answer({ ok: true });
    await settle();
    host.send({ sessionId: request.sessionId, type: 'progress', currentTime: 3599, duration: 3600 });
    host.send({ sessionId: request.sessionId, type: 'ended', reason: 'eof' });
    adapter.seekBy(-10);
    await settle();
    expect(openedRequest(1).request.resumePosition).toBe(3589);
  });

  it('closes the session before when a retry fails, so that no player window stays open', async () => {
    const { input, onStatusChange } = createMount(film);
    adapter.mount(input);
    await settle();
    const { request, answer } = openedRequest(0);
    answer({ ok: true });
    await settle();
    host.send({ sessionId: request.sessionId, type: 'ended', reason: 'error' });
    void adapter.play();
    await settle();
    openedRequest(1).answer({ ok: false, error: 'The downloaded media file is unavailable.' });
    await settle();
    expect(host.calls).toContain(`close ${request.sessionId}`);
    expect(onStatusChange.mock.lastCall).toEqual(['error']);
  });

  it('counts a seek at once and until it fails, so that the next one begins where it leads', async () => {
    adapter.mount(createMount(film).input);
    await settle();
    const { request, answer } = openedRequest(0);
    answer({ ok: true });
    await settle();
    const report = (currentTime: number) =>
      host.send({ sessionId: request.sessionId, type: 'progress', currentTime, duration: 3600 });
    report(30);
    adapter.seekBy(600);
    // This position was on its way when the seek was made.
    report(31);
    expect(adapter.getProgressSnapshot().currentTime).toBe(630);
    await settle();
    report(628);
    expect(adapter.getProgressSnapshot().currentTime).toBe(628);

    adapter.seekBy(600);
    host.send({ sessionId: request.sessionId, type: 'ended', reason: 'error' });
    expect(adapter.getProgressSnapshot().currentTime).toBe(628);
  });

  it('keeps a seek that comes before the first picture, and makes it then', async () => {
    const sendCommand = vi.spyOn(host.bridge, 'mpvCommand');
    adapter.mount(createMount(film).input);
    adapter.seekBy(600);
    await settle();
    const { request, answer } = openedRequest(0);
    answer({ ok: true });
    await settle();
    adapter.seekBy(10);
    expect([host.calls.includes('seek-relative'), adapter.getProgressSnapshot().currentTime]).toEqual([
      false,
      640,
    ]);

    const { sessionId } = request;
    host.send({ sessionId, type: 'progress', currentTime: 28, duration: 3600 });
    expect(sendCommand).toHaveBeenLastCalledWith({
      sessionId,
      command: { action: 'seek-relative', seconds: 612 },
    });
    expect(adapter.getProgressSnapshot().currentTime).toBe(640);
  });

  it('gives a nameless channel a title and starts it live', async () => {
    adapter.mount(createMount(channel).input);
    await settle();
    expect(openedRequest(0).request).toMatchObject({ title: 'Qelvo', resumePosition: 0, isOnAir: true });
  });

  it('keeps the volume from one playback to the next', async () => {
    expect(adapter.setVolume?.(37.6)).toBe(true);
    expect(adapter.setVolume?.(Number.NaN)).toBe(false);
    expect(adapter.getVolume?.()).toBe(38);
    adapter.mount(createMount(film).input);
    await settle();
    openedRequest(0).answer({ ok: true });
    await settle();
    expect(host.calls).toContain('set-volume');
  });
});
