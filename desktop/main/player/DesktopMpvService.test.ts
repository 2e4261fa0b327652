import { EventEmitter } from 'node:events';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type BridgeOperation, bridgeChannel, type NativePlayerOpenRequest } from '@qelvo/bridge';
import type { BrowserWindow, WebContents } from 'electron';
import { afterAll, beforeEach, expect, it, vi } from 'vitest';
import { registerBridgeHandlers } from '../bridgeHandlers';
import { app, blockers } from '../testing/electron';
import { DesktopMpvService } from './DesktopMpvService';
import type { DesktopPlayerWindowController } from './DesktopPlayerWindowController';

type Handler = (event: { sender: WebContents }, input: unknown) => unknown;

const shell = vi.hoisted(() => ({
  handlers: new Map<string, unknown>(),
  /** The player window, or null while it isn't open. */
  playerWindow: null as unknown,
}));
vi.mock('electron', async () => ({
  ...(await import('../testing/electron')),
  ipcMain: { handle: (channel: string, handler: unknown) => shell.handlers.set(channel, handler) },
  BrowserWindow: { fromWebContents: () => ({}) },
  screen: { getDisplayMatching: () => ({ scaleFactor: 1.5 }) },
}));

/**
 * The source code of a fake native module. Like the real one, it needs some time to close a recording or to
 * destroy a player.
 */
const moduleSource = `
const players = (globalThis.testPlayers = []);
exports.MpvPlayer = class {
  constructor(options, emit) {
    this.emit = emit;
    this.calls = [];
    players.push(this);
    return new Proxy(this, {
      get: (player, name) => player[name] ?? ((...values) => {
        player.calls.push([name, ...values]);
        return true;
      }),
    });
  }
  setStreamRecord(path) {
    if (!path) setTimeout(() => this.emit({ type: 'recording-closed', failed: false }), 20);
    return true;
  }
  async destroyAsync() {
    await new Promise((resolve) => setTimeout(resolve, 20));
    this.isGone = true;
  }
};`;

interface TestPlayer {
  readonly calls: readonly (readonly unknown[])[];
  readonly isGone?: true;
  emit(event: object): void;
}

const folder = mkdtempSync(join(tmpdir(), 'qelvo-service-'));
writeFileSync(join(folder, 'module.cjs'), moduleSource);
vi.stubEnv('QELVO_MPV_ADDON_PATH', join(folder, 'module.cjs'));
vi.stubEnv('QELVO_LIBMPV_PATH', join(folder, 'module.cjs'));
afterAll(() => rmSync(folder, { recursive: true }));

const players = () => (globalThis as unknown as { testPlayers: TestPlayer[] }).testPlayers;
const running = () => players().filter((player) => !player.isGone);
const latest = () => {
  const player = players().at(-1);
  if (!player) throw new Error('No player was made.');
  return player;
};

class Page extends EventEmitter {
  readonly told: unknown[] = [];
  isDestroyed = () => false;
  send = (_channel: string, event: unknown) => this.told.push(event);
  call = (operation: BridgeOperation, input?: unknown) => {
    const handler = shell.handlers.get(bridgeChannel(operation)) as Handler;
    return handler({ sender: this as unknown as WebContents }, input);
  };
  open = (sessionId: string, change: Partial<NativePlayerOpenRequest> = {}) =>
    this.call('mpvOpen', { ...request, sessionId, ...change });
}

const request = {
  playbackSessionId: 'p',
  isLive: true,
  isOnAir: true,
  title: 'One',
  url: 'http://provider.test/live/1.ts',
  resumePosition: 0,
  bounds: { x: 0, y: 0, width: 10, height: 10, scaleFactor: 1 },
};
const content = { x: 5, y: 5, width: 1280.4, height: 720 };
const host = {
  getNativeWindowHandle: () => Buffer.alloc(8),
  getContentBounds: () => content,
  getBounds: () => content,
} as unknown as BrowserWindow;

const controller = {
  get hostWindow() {
    return shell.playerWindow;
  },
  findReusableHost: () => shell.playerWindow,
  open: vi.fn(() => {
    shell.playerWindow = host;
    return host;
  }),
  setTitle: () => undefined,
  activate: () => true,
  end() {
    shell.playerWindow = null;
  },
};
const recorder = {
  prepareRecording: vi.fn(),
  finalizeRecording: vi.fn(async () => ({ ok: true, task: {} })),
  setPlayerOpen: vi.fn(),
};
let service: DesktopMpvService;
let page: Page;

beforeEach(async () => {
  await service?.close();
  service = new DesktopMpvService(
    controller as unknown as DesktopPlayerWindowController,
    async (taskId) => (taskId === 'finished' ? '/downloads/film.mkv' : null),
    recorder as never,
  );
  registerBridgeHandlers({ player: service } as Parameters<typeof registerBridgeHandlers>[0]);
  page = new Page();
});

it('fills the player window with the video', async () => {
  expect(await page.open('a', { resumePosition: 90 })).toEqual({ ok: true });
  expect(latest().calls).toEqual([
    ['setTitle', 'One'],
    ['setBounds', { x: 0, y: 0, width: 1280, height: 720, scaleFactor: 1.5 }],
    ['load', { url: request.url, subtitleUrl: '', resumePosition: 90, isOnAir: true }],
    ['setVisible', true],
  ]);
});

it('has one player however fast channels are changed', async () => {
  await page.open('warm-up');
  const answers = await Promise.all([
    page.open('a'),
    page.open('b'),
    page.call('mpvClose', 'a'),
    page.open('c'),
  ]);
  expect(answers).toMatchObject([{ ok: true }, { ok: true }, { ok: false }, { ok: true }]);
  expect(running()).toEqual([latest()]);
  expect(page.call('mpvCommand', { sessionId: 'c', command: { action: 'pause' } })).toEqual({ ok: true });
});

it('keeps the player window from one channel to the next, and the downloads waiting', async () => {
  controller.open.mockClear();
  recorder.setPlayerOpen.mockClear();
  await page.open('a');
  await Promise.all([page.call('mpvClose', 'a'), page.open('b')]);
  await page.open('c');
  expect(controller.open).toHaveBeenCalledOnce();
  expect(recorder.setPlayerOpen).not.toHaveBeenCalledWith(false);
  await page.call('mpvClose', 'c');
  expect(controller.hostWindow).toBeNull();
  expect(recorder.setPlayerOpen).toHaveBeenLastCalledWith(false);
});

it('lets only the page that opened a session hear of it and control it', async () => {
  const other = new Page();
  await page.open('a');
  latest().emit({ type: 'progress', currentTime: -3, duration: null });
  expect(page.told).toEqual([{ sessionId: 'a', type: 'progress', currentTime: 0, duration: null }]);
  expect(await other.call('mpvClose', 'a')).toMatchObject({ ok: false });
  expect(other.call('mpvCommand', { sessionId: 'a', command: { action: 'play' } })).toMatchObject({
    ok: false,
  });

  const first = latest();
  await other.open('b');
  first.emit({ type: 'ended', reason: 'stopped' });
  expect(page.told).toHaveLength(1);
});

it.each(['did-navigate', 'render-process-gone', 'destroyed'])(
  'closes the player on "%s" of its page',
  async (end) => {
    await page.open('a');
    page.emit(end);
    await vi.waitFor(() => expect(running()).toEqual([]));
    // The page is gone before its request is served, so the request must not leave a player open.
    const late = page.open('b');
    page.emit(end);
    expect(await late).toMatchObject({ ok: false });
    expect(running()).toEqual([]);
  },
);

it('leaves the running session alone when a download can not be played', async () => {
  await page.open('a');
  const answer = await page.open('b', { url: undefined, downloadTaskId: 'missing' });
  expect(answer).toEqual({ ok: false, error: 'The downloaded media file is unavailable.' });
  expect(running()).toHaveLength(1);
  await page.open('c', { url: 'file:///etc/passwd', downloadTaskId: 'finished' });
  expect(latest().calls).toContainEqual(['load', expect.objectContaining({ url: '/downloads/film.mkv' })]);
});

it('finishes a recording when its session ends, and fails one whose session is gone', async () => {
  const recording = { playbackSessionId: 'p', referenceId: 'r', providerId: 'x', channelTitle: 'One' };
  const prepared = { ok: true, taskId: 't', outputPath: join(folder, 'module.cjs'), task: {} };
  recorder.prepareRecording.mockImplementation(async () => prepared);
  await page.open('a');
  expect(await page.call('recordingStart', recording)).toMatchObject({ ok: true });
  expect(await page.call('recordingStart', recording)).toMatchObject({ errorCode: 'recording-unavailable' });
  recorder.finalizeRecording.mockImplementationOnce(async () => {
    expect(running()).toEqual([]);
    return { ok: true, task: {} };
  });
  await page.call('mpvClose', 'a');
  expect(recorder.finalizeRecording).toHaveBeenLastCalledWith('t', undefined);

  await page.open('b');
  recorder.prepareRecording.mockImplementation(async () => {
    await page.call('mpvClose', 'b');
    return prepared;
  });
  await page.call('recordingStart', recording);
  expect(recorder.finalizeRecording).toHaveBeenLastCalledWith('t', 'recording-failed');
});

it.each([
  { status: 403, isRefused: true },
  { status: 404, isRefused: false },
])('tells the page whether the provider has refused the stream: $status', async ({ status, isRefused }) => {
  await page.open('a');
  latest().emit({ type: 'ended', reason: 'error' });
  latest().emit({ type: 'log', level: 'warn', prefix: 'ffmpeg', message: `http: HTTP error ${status} No` });
  await vi.waitFor(() =>
    expect(page.told).toEqual([{ sessionId: 'a', type: 'ended', reason: 'error', isRefused }]),
  );
});

it('keeps the display awake while something plays', async () => {
  const countAfter = (type: string) => {
    latest().emit({ type });
    return blockers.size;
  };
  await page.open('a');
  expect(['playing', 'playing', 'paused', 'playing', 'ended', 'playing'].map(countAfter)).toEqual([
    1, 1, 0, 1, 0, 1,
  ]);
  await page.call('mpvClose', 'a');
  expect(blockers.size).toBe(0);
});

it('goes on recording after a lost connection, until the recording is stopped', async () => {
  const recording = { playbackSessionId: 'p', referenceId: 'r', providerId: 'x', channelTitle: 'One' };
  recorder.prepareRecording.mockReset();
  recorder.prepareRecording.mockResolvedValue({ ok: true, taskId: 't', outputPath: '/t.ts', task: {} });
  await page.open('a');
  await page.call('recordingStart', recording);
  latest().emit({ type: 'ended', reason: 'eof' });
  await page.open('b');
  expect(recorder.prepareRecording.mock.calls).toMatchObject([[recording], [recording]]);

  expect(await page.call('recordingStop', 'p')).toMatchObject({ ok: true });
  latest().emit({ type: 'ended', reason: 'eof' });
  await page.open('c');
  expect(recorder.prepareRecording).toHaveBeenCalledTimes(2);
});

it('writes no address into the player log', async () => {
  await page.open('a');
  const message = `Failed to open rtmp://me:secret@host/x\nand HTTPS://host/live/me/it's"<secret>/1.ts.`;
  latest().emit({ type: 'log', level: 'error', prefix: 'stream', message });
  latest().emit({ type: 'log', level: 'info', prefix: 'stream', message: 'chatter' });
  const log = readFileSync(join(app.getPath('logs'), 'desktop-player.log'), 'utf8');
  expect(log).toContain('"message":"Failed to open <redacted-url> and <redacted-url>"');
  expect(log).not.toMatch(/secret|chatter/);
});

it('writes a message of a damaged channel into the player log at first, and then ever more rarely', async () => {
  const path = join(app.getPath('logs'), 'desktop-player.log');
  rmSync(path, { force: true });
  for (const sessionId of ['a', 'b']) {
    await page.open(sessionId);
    for (let at = 0; at < 1000; at += 1) {
      const message = `error while decoding MB ${at} 7, bytestream -${at * 3}`;
      latest().emit({ type: 'log', level: 'error', prefix: 'ffmpeg/video', message });
      latest().emit({ type: 'log', level: 'error', prefix: 'ad', message: 'Error decoding audio.' });
    }
  }
  const log = readFileSync(path, 'utf8');
  expect(log.match(/MB 0 7/g)).toHaveLength(2);
  expect(log).toContain('"message":"error while decoding MB 511 7, bytestream -1533","count":512');
  expect(log.match(/libmpv-log/g)).toHaveLength(2 * 2 * 10);
});
