import { EventEmitter } from 'node:events';
import { readdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { DownloadTask } from '@qelvo/bridge';
import { type ClientRequest, net, safeStorage, type WebContents } from 'electron';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { type Lab, startLab } from '../../../lab';
import { app, blockers, powerMonitor } from '../testing/electron';
import { DesktopDownloadManager } from './DesktopDownloadManager';
import { resolveDownloadErrorCode } from './errorCodes';
import { encryptDesktopDownloadSourceUrl } from './sourceAddress';
import { createTaskRecord } from './taskRecord';
import { transferFile } from './transfer';

vi.mock('electron', () => import('../testing/electron'));

/** The next renames of a partial file fail, each with one of these error codes. */
const refusedRenames = vi.hoisted((): string[] => []);
vi.mock('node:fs/promises', async (importOriginal) => {
  const files = await importOriginal<typeof import('node:fs/promises')>();
  const rename = (path: string, to: string) => {
    const code = path.endsWith('.part') && refusedRenames.shift();
    return code ? Promise.reject(Object.assign(new Error(code), { code, path })) : files.rename(path, to);
  };
  return { ...files, rename };
});

const downloads = join(app.getPath('downloads'), 'Qelvo');
const userData = app.getPath('userData');
const manifest = join(userData, 'desktop-downloads-v1.json');

let lab: Lab;
let manager: DesktopDownloadManager;
/**
 * All managers that the running test has started. A test imitates a crash by starting a new manager while the
 * old one still runs.
 */
let managers: DesktopDownloadManager[] = [];

beforeAll(async () => {
  lab = await startLab({ items: 10 });
});
afterAll(() => lab.close());
beforeEach(async () => {
  await rm(app.getPath('downloads'), { recursive: true, force: true });
  await rm(userData, { recursive: true, force: true });
  lab.requests.length = 0;
  await restart();
});
afterEach(async () => {
  lab.faults.clear();
  // Each manager writes the manifest when it stops, but two must not write at the same time. So the newest,
  // which may still be writing, stops first.
  for (const started of managers.toReversed()) await started.stop();
  managers = [];
  powerMonitor.removeAllListeners();
});

async function restart() {
  manager = new DesktopDownloadManager();
  managers.push(manager);
  await manager.initialize();
}

const page = () => new EventEmitter() as WebContents;

let items = 0;
async function enqueue(title: string, path = '/bytes/300000') {
  items += 1;
  const answer = await manager.enqueue({
    referenceId: `item-${items}`,
    providerId: 'p',
    mediaKind: 'movie',
    title,
    sourceUrl: `${lab.baseUrl}${path}`,
  });
  if (!answer.ok) throw new Error(answer.errorCode);
  return answer.task.id;
}

const find = (id: string) => manager.getSnapshot().tasks.find((task) => task.id === id);
// The machine may be busy, so waiting gives up only shortly before the test's own time limit.
const patience = { timeout: 50_000, interval: 5 };
const waitFor = (id: string, wanted: Partial<DownloadTask>) =>
  vi.waitFor(() => expect(find(id)).toMatchObject(wanted), patience);
const waitForData = (id: string) =>
  vi.waitFor(() => expect(find(id)?.downloadedBytes).toBeGreaterThan(0), patience);
const saved = (name = '') => readFile(join(downloads, name));
async function isSavedWhole(id: string, path: string) {
  const original = await (await fetch(lab.baseUrl + path)).arrayBuffer();
  return (await saved(find(id)?.fileName ?? '')).equals(new Uint8Array(original));
}

describe('downloads', () => {
  it('completes a film that broke off by asking for the rest only', async () => {
    lab.faults.set({ kind: 'cut', value: 0.9, times: 1 });
    const id = await enqueue('The Long Tide', '/bytes/3000000');
    await waitFor(id, { status: 'failed', errorCode: 'network' });
    const kept = find(id)?.downloadedBytes ?? 0;
    expect(kept).toBeGreaterThan(2_000_000);
    await manager.resume(id);
    await waitFor(id, { status: 'completed', totalBytes: 3_000_000 });
    expect(lab.requests.map(({ headers }) => headers.range)).toEqual([undefined, `bytes=${kept}-`]);
    expect(await isSavedWhole(id, '/bytes/3000000')).toBe(true);
  });

  it('keeps what it has when the rest is answered with nothing', async () => {
    lab.faults.set({ kind: 'cut', value: 0.9, times: 1 });
    const id = await enqueue('Busy', '/bytes/3000000');
    await waitFor(id, { status: 'failed' });
    const downloadedBytes = find(id)?.downloadedBytes;
    lab.faults.set({ kind: 'no-ranges' });
    lab.faults.set({ kind: 'length', value: 0 });
    await manager.resume(id);
    await waitFor(id, { status: 'failed', errorCode: 'http', downloadedBytes });
  });

  it('tries again while the provider refuses it, or sends a short notice instead of the rest', async () => {
    lab.faults.set({ kind: 'cut', value: 0.9, times: 1 });
    const id = await enqueue('Watched', '/bytes/3000000');
    await waitFor(id, { status: 'failed' });
    const rest = `bytes=${find(id)?.downloadedBytes}-`;
    lab.faults.set({ kind: 'status', value: 458, times: 1 });
    await manager.resume(id);
    await vi.waitFor(() => expect(lab.requests).toHaveLength(2), patience);
    lab.faults.set({ kind: 'length', value: 0.02, times: 1 });
    await waitFor(id, { status: 'completed', totalBytes: 3_000_000 });
    expect(lab.requests.map(({ headers }) => headers.range)).toEqual([undefined, rest, rest, rest]);
    expect(await isSavedWhole(id, '/bytes/3000000')).toBe(true);
  });

  it.each([
    { name: 'keeps what it has when only a notice had no rest', hasRest: true },
    { name: 'takes the whole film from a server that never sends a rest', hasRest: false },
  ])('$name', async ({ hasRest }) => {
    lab.faults.set({ kind: 'cut', value: 0.9, times: 1 });
    const id = await enqueue('Restless', '/bytes/3000000');
    await waitFor(id, { status: 'failed' });
    const rest = `bytes=${find(id)?.downloadedBytes}-`;
    // This answer doesn't tell the file's length.
    const refuseRest = () => lab.faults.set({ kind: 'status', value: 416, times: 1 });
    refuseRest();
    await manager.resume(id);
    await vi.waitFor(() => expect(lab.requests).toHaveLength(3), patience);
    if (!hasRest) refuseRest();
    await waitFor(id, { status: 'completed' });
    const ranges = lab.requests.map(({ headers }) => headers.range);
    expect(ranges).toEqual([undefined, rest, undefined, rest, ...(hasRest ? [] : [undefined])]);
    expect(await isSavedWhole(id, '/bytes/3000000')).toBe(true);
  });

  it('asks for nothing when only the name was missing', async () => {
    lab.faults.set({ kind: 'throttle', value: 100_000, times: 1 });
    const id = await enqueue('Whole');
    await waitForData(id);
    await manager.pause(id);
    await restart();
    await writeFile(join(downloads, '.qelvo-partials', `${id}.part`), 'x'.repeat(300_000));
    await manager.resume(id);
    await waitFor(id, { status: 'completed' });
    expect(lab.requests).toHaveLength(1);
  });

  it.each([
    { name: 'a shorter film', path: '/bytes/300000', length: 0.8 },
    { name: 'a much shorter film', path: '/bytes/150000000', length: 0.4 },
  ])('starts over when the file has been replaced by $name', async ({ path, length }) => {
    lab.faults.set({ kind: 'cut', value: 150_000, times: 1 });
    const id = await enqueue('Replaced', path);
    await waitFor(id, { status: 'failed' });
    lab.faults.set({ kind: 'length', value: length });
    await manager.resume(id);
    await waitFor(id, { status: 'completed' });
    expect(await isSavedWhole(id, path)).toBe(true);
  });

  it('starts over although the provider still counts the request for the rest', async () => {
    const { username, password } = lab.panel;
    const path = `/movie/${username}/${password}/1.mp4`;
    lab.faults.set({ kind: 'cut', value: 0.5, times: 1 });
    const id = await enqueue('Counted', path);
    await waitFor(id, { status: 'failed' });
    lab.faults.set({ kind: 'length' });
    lab.faults.set({ kind: 'connections' });
    // Longer than the pause between two tries, so the first request for the whole film is refused too.
    lab.faults.set({ kind: 'lingering', value: 4 });
    await manager.resume(id);
    await waitFor(id, { status: 'completed' });
  });

  it('gives a second file of the same title another name, and never replaces a foreign one', async () => {
    const first = await enqueue('Same');
    await waitFor(first, { status: 'completed' });
    lab.faults.set({ kind: 'cut', times: 1 });
    const second = await enqueue('Same');
    await waitFor(second, { status: 'failed' });
    const chosen = find(second)?.fileName ?? '';
    expect(chosen).toMatch(/^Same \(2\)\./);
    await writeFile(join(downloads, chosen), 'foreign');
    await manager.resume(second);
    await waitFor(second, { status: 'completed', fileName: chosen.replace('(2)', '(2) (2)') });
    expect((await saved(chosen)).toString()).toBe('foreign');
  });

  it('completes a film that the server compresses unasked', async () => {
    lab.faults.set({ kind: 'gzip', times: 1 });
    const id = await enqueue('Packed');
    await waitFor(id, { status: 'completed', totalBytes: 300_000 });
    expect(await isSavedWhole(id, '/bytes/300000')).toBe(true);
  });

  it.each(['海', 'я', '🎬'])(
    'shortens a long title of "%s" to a name that the disk takes',
    async (letter) => {
      for (const ending of [/^\P{ASCII}+\.\w+$/u, / \(2\)\.\w+$/]) {
        const id = await enqueue(letter.repeat(140));
        await waitFor(id, { status: 'completed' });
        expect(find(id)?.fileName).toMatch(ending);
        expect(await readdir(downloads)).toContain(find(id)?.fileName);
      }
    },
  );

  it.each([
    { code: 'EBUSY', wanted: { status: 'completed' } },
    { code: 'EXDEV', wanted: { status: 'failed', errorCode: 'file-operation' } },
  ] as const)('is $wanted.status when its name is refused once with $code', async ({ code, wanted }) => {
    refusedRenames.push(code);
    await waitFor(await enqueue('Refused'), wanted);
    expect(refusedRenames).toEqual([]);
  });

  it('waits while something plays, and then goes on before later tasks', async () => {
    lab.faults.set({ kind: 'throttle', value: 400_000, times: 1 });
    const first = await enqueue('First', '/bytes/2000000');
    await waitForData(first);
    const player = page();
    manager.setPlaybackActive(player, true);
    const second = await enqueue('Second');
    await waitFor(first, { status: 'paused', pauseReason: 'playback' });
    expect(manager.getSnapshot().suspensionReason).toBe('playback');
    expect(find(second)?.status).toBe('queued');
    manager.setPlayerOpen(true);
    manager.setPlaybackActive(player, false);
    expect(manager.getSnapshot().suspensionReason).toBe('playback');
    manager.setPlayerOpen(false);
    await waitFor(second, { status: 'completed' });
    expect(find(first)?.status).toBe('completed');
    expect(lab.requests.map(({ url, headers }) => [url, headers.range !== undefined])).toEqual([
      ['/bytes/2000000', false],
      ['/bytes/2000000', true],
      ['/bytes/300000', false],
    ]);
  });

  it('keeps the computer awake, and goes on when it has slept all the same', async () => {
    lab.faults.set({ kind: 'throttle', value: 400_000, times: 1 });
    const first = await enqueue('First', '/bytes/2000000');
    const second = await enqueue('Second');
    await waitForData(first);
    expect([...blockers.values()]).toEqual(['prevent-app-suspension']);
    powerMonitor.emit('suspend');
    await waitFor(first, { status: 'queued', errorCode: null });
    await vi.waitFor(() => expect(blockers.size).toBe(0), patience);
    // Just after the computer has woken, Electron can still refuse requests.
    const request = new EventEmitter() as ClientRequest;
    request.abort = () => undefined;
    request.end = () => {
      request.emit('error', new Error('net::ERR_NETWORK_IO_SUSPENDED'));
      return request;
    };
    vi.spyOn(net, 'request').mockReturnValueOnce(request);
    powerMonitor.emit('resume');
    await waitFor(second, { status: 'completed' });
    expect(find(first)?.status).toBe('completed');
    expect(lab.requests[1]?.headers.range).toMatch(/^bytes=\d+-$/);
  });

  it('goes on after a restart, and stores no plain address', async () => {
    lab.faults.set({ kind: 'throttle', value: 400_000, times: 1 });
    const id = await enqueue('Night Train', '/bytes/2000000');
    await waitForData(id);
    await manager.stop();
    const stored = await readFile(manifest, 'utf8');
    expect(JSON.parse(stored).tasks[0]).toMatchObject({ status: 'queued', title: 'Night Train' });
    expect(stored).not.toContain(lab.baseUrl);
    await restart();
    await waitFor(id, { status: 'completed' });
    expect(lab.requests.at(-1)?.headers.range).toMatch(/^bytes=\d+-$/);
  });

  it.each([
    { name: 'a web page', path: '/bytes/5000', fault: { kind: 'page' }, errorCode: 'http' },
    { name: 'an empty answer', path: '/bytes/5000', fault: { kind: 'length', value: 0 }, errorCode: 'http' },
    {
      name: 'an empty answer of no told length',
      path: '/bytes/0',
      fault: { kind: 'gzip' },
      errorCode: 'http',
    },
    { name: 'a missing film', path: '/bytes/5000', fault: { kind: 'status', value: 404 }, errorCode: 'http' },
    {
      name: 'a playlist behind a film address',
      path: '/bytes/5000',
      fault: { kind: 'type', value: 'application/x-mpegurl' },
      errorCode: 'unsupported-format',
    },
  ] as const)('fails with a reason for $name, and the queue goes on', async ({ path, fault, errorCode }) => {
    lab.faults.set({ ...fault, times: 1 });
    const failed = await enqueue('Failing', path);
    const next = await enqueue('Next');
    await waitFor(next, { status: 'completed' });
    expect(find(failed)).toMatchObject({ status: 'failed', errorCode });
  });

  it('gives up a transfer that stands still', async () => {
    lab.faults.set({ kind: 'stall' });
    const item = { referenceId: 'a', providerId: 'p', mediaKind: 'movie', title: 'Still' } as const;
    const place = { destinationFolder: downloads, queueOrder: 1 };
    const task = createTaskRecord({ ...item, subtitle: null, imageUrl: null }, place);
    const encryptedSourceUrl = encryptDesktopDownloadSourceUrl(safeStorage, `${lab.baseUrl}/bytes/300000`);
    const transfer = transferFile(Object.assign(task, { encryptedSourceUrl }), {
      signal: new AbortController().signal,
      tasks: () => [task],
      onProgress: () => undefined,
      idleTimeoutMs: 200,
      usesPartialFile: true,
      mayGoBack: true,
    });
    expect(await transfer.catch(resolveDownloadErrorCode)).toBe('network');
  });

  it('refuses playlists before they become tasks', async () => {
    await expect(enqueue('Live', '/live/a/b/1.m3u8?token=1')).rejects.toThrow('unsupported-format');
    expect(manager.getSnapshot().tasks).toEqual([]);
  });

  it('deletes a running transfer with its partial file', async () => {
    lab.faults.set({ kind: 'throttle', value: 100_000, times: 1 });
    const id = await enqueue('Unwanted');
    await waitForData(id);
    await manager.deleteTask(id);
    expect(find(id)).toBeUndefined();
    expect(await readdir(join(downloads, '.qelvo-partials'))).toEqual([]);
  });

  it('has its finished files again after starts without their drive', async () => {
    const id = await enqueue('Unplugged');
    await waitFor(id, { status: 'completed' });
    await manager.stop();
    const away = `${downloads} away`;
    await rename(downloads, away);
    await restart();
    await restart();
    expect(find(id)).toMatchObject({ status: 'failed', errorCode: 'missing-file' });
    await rename(away, downloads);
    await restart();
    expect(find(id)).toMatchObject({ status: 'completed', errorCode: null, downloadedBytes: 300_000 });
  });

  it('starts on a system that can not tell its folder of downloads', async () => {
    await rm(manifest);
    vi.spyOn(app, 'getPath').mockImplementationOnce((name) => {
      throw new Error(`Failed to get '${name}' path`);
    });
    await restart();
    await waitFor(await enqueue('Homely'), { status: 'completed' });
    expect(await readdir(join(app.getPath('home'), 'Downloads', 'Qelvo'))).toContain('Homely.video');
  });

  it('keeps a manifest that it cannot read', async () => {
    vi.spyOn(console, 'warn').mockReturnValue();
    await manager.stop();
    await writeFile(manifest, '{"version": 1, "tasks": [');
    await restart();
    const kept = (await readdir(userData)).find((name) => name.includes('.kept-'));
    expect(await readFile(join(userData, kept ?? ''), 'utf8')).toBe('{"version": 1, "tasks": [');
  });
});

describe('recordings', () => {
  const request = {
    playbackSessionId: 's',
    referenceId: 'channel',
    providerId: 'p',
    programTitle: 'Evening News',
    channelTitle: 'One',
  };
  const prepare = async () => {
    const prepared = await manager.prepareRecording(request);
    if (!prepared.ok) throw new Error(prepared.errorCode);
    return prepared;
  };

  it('finishes one recording at a time', async () => {
    const { taskId, outputPath } = await prepare();
    expect(await manager.prepareRecording(request)).toEqual({
      ok: false,
      errorCode: 'recording-unavailable',
    });
    await writeFile(outputPath, 'picture');
    const answer = await manager.finalizeRecording(taskId);
    expect(answer).toMatchObject({ ok: true, task: { status: 'completed', subtitle: 'One', totalBytes: 7 } });
    expect(find(taskId)?.fileName).toMatch(/^Evening News - One - \d{4}-\d\d-\d\d \d\d-\d\d-\d\d\.ts$/);
    expect(await manager.finalizeRecording(taskId)).toEqual({ ok: false, errorCode: 'invalid-input' });
  });

  it('keeps what was recorded before a failure, and deletes it with its task', async () => {
    const { taskId, outputPath } = await prepare();
    await writeFile(outputPath, 'picture');
    const answer = await manager.finalizeRecording(taskId, 'recording-failed');
    expect(answer).toMatchObject({ ok: false, errorCode: 'recording-incomplete' });
    await restart();
    expect(find(taskId)).toMatchObject({ status: 'completed', errorCode: 'recording-incomplete' });
    const path = await manager.resolvePlayablePath(taskId);
    expect((await readFile(path ?? '')).toString()).toBe('picture');
    await manager.deleteTask(taskId);
    expect(await readdir(downloads)).toEqual(['.qelvo-partials']);
  });

  it.each([
    { written: 'picture', wanted: { status: 'completed', downloadedBytes: 7 } },
    { written: null, wanted: { status: 'failed', errorCode: 'recording-failed' } },
  ] as const)('after a crash with $written written is $wanted.status', async ({ written, wanted }) => {
    const { taskId, outputPath } = await prepare();
    if (written) await writeFile(outputPath, written);
    await restart();
    expect(find(taskId)).toMatchObject({ ...wanted, recordingSessionId: null });
  });
});
