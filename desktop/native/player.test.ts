/*
 * Drives the built native player against real streams and checks the events that it reports.
 * `open` puts a new player on the one shared X11 window, starts a fresh `events` array and loads a
 * URL; the tests then wait for events to appear in that array. The display, the window and the lab
 * server last for the whole suite, while the lab's faults and the player are cleared after each
 * test. A test that opens twice must destroy its first player itself, because the cleanup reaches
 * just the latest one.
 */
import { execFileSync, spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { copyFile, mkdtemp, rm, stat, truncate, writeFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import { promisify } from 'node:util';
import { mediaFile } from '@qelvo/lab';
import { afterAll, afterEach, beforeAll, describe, expect, it, onTestFinished, vi } from 'vitest';
import x11, { type XClient } from 'x11';
import { type Lab, prepareMedia, startLab } from '../../lab';
import { startDisplay } from '../../scripts/tools/display.mjs';
import { ask } from '../chromium/display';
import { loadNativeModule, locateNativePlayer, type MpvPlayer } from '../main/player/nativeModule';

type PlayerEvent = { type: string } & Record<string, unknown>;

/**
 * The tests load the compiled addon, so it must be built before they run.
 */
const addonPath = join(import.meta.dirname, 'build/Release/qelvo_mpv.node');
const filmSeconds = 180;
const windowSize = { width: 640, height: 360 };

// On Linux the tests make an X11 window for the module. Other systems would need a window of Electron.
describe.runIf(process.platform === 'linux')('MpvPlayer', () => {
  let display: Awaited<ReturnType<typeof startDisplay>>;
  let client: XClient;
  let windowId: number;
  let lab: Lab;
  let folder: string;
  let player: MpvPlayer;
  let events: PlayerEvent[];

  // On a new machine the films are made first, which takes a while.
  beforeAll(prepareMedia, 5 * 60_000);
  beforeAll(async () => {
    display = await startDisplay();
    // Must be set before `createClient`, which takes the display's name from here. The `import`
    // program that `quarters` starts inherits it too.
    process.env.DISPLAY = display.name;
    const server = await promisify(x11.createClient)();
    client = server.client;
    windowId = client.AllocID();
    const root = server.screen[0]?.root ?? 0;
    const { width, height } = windowSize;
    client.CreateWindow(windowId, root, 0, 0, width, height, 0, 0, 0, 0, {});
    client.MapWindow(windowId);
    // X11 requests are sent without waiting for their effect. The answer to this one shows that
    // the server has handled the earlier ones, so the window exists before another connection uses
    // it.
    await promisify(client.GetInputFocus).call(client);
    lab = await startLab({ items: 10 });
    folder = await mkdtemp(join(tmpdir(), 'qelvo-player-'));
  });
  afterAll(async () => {
    // If the setup failed midway, some of these were never assigned, hence the optional calls.
    client?.close();
    display?.close();
    await lab?.close();
    if (folder) await rm(folder, { recursive: true });
  });
  afterEach(() => {
    lab.faults.clear();
    // Returning the promise makes Vitest wait, so the next test doesn't put a second player on the
    // window. Some tests have already destroyed theirs, so a repeated call has to be accepted.
    return player?.destroyAsync();
  });

  // `react` runs inside the player's callback, right after the event is stored, for tests that
  // must act at that very moment.
  function open(url: string, resumePosition = 0, react: (event: PlayerEvent) => void = () => undefined) {
    const { MpvPlayer } = loadNativeModule(addonPath);
    const nativeWindowHandle = Buffer.alloc(8);
    // An X11 window id has 32 bits. It fills the lower four bytes of the handle, and the upper
    // four stay zero.
    nativeWindowHandle.writeUInt32LE(windowId);
    events = [];
    player = new MpvPlayer(
      { libraryPath: locateNativePlayer().libraryPath ?? '', nativeWindowHandle },
      (event) => {
        events.push(event as PlayerEvent);
        react(event as PlayerEvent);
      },
    );
    expect(player.setBounds({ x: 0, y: 0, ...windowSize, scaleFactor: 1 })).toBe(true);
    // The URL decides whether the stream counts as live: `/live/1001.ts` and a test server's
    // `/live.ts` do, `/self.m3u8` doesn't.
    expect(player.load({ url, subtitleUrl: '', resumePosition, isOnAir: url.includes('/live') })).toBe(true);
    expect(player.setVisible(true)).toBe(true);
  }
  const all = (type: string) => events.filter((event) => event.type === type);
  // Fields that aren't named in `fields` are ignored. An event that is already in the array
  // satisfies this at once, so a test that awaits the result of an action empties `events` before
  // it.
  const waitFor = (type: string, fields: object = {}) =>
    vi.waitFor(() => expect(events).toContainEqual(expect.objectContaining({ type, ...fields })), {
      timeout: 30_000,
      interval: 20,
    });
  // Puts the account between the two parts: `movie/1000001.mp4` becomes `/movie/`, the user name,
  // the password and then `1000001.mp4`.
  const address = (path: string) => {
    const [kind, file] = path.split('/');
    return `${lab.baseUrl}/${kind}/${lab.panel.username}/${lab.panel.password}/${file}`;
  };
  /** Returns the brightness of the window's four quarters. */
  const quarters = () => [
    ...execFileSync('import', ['-window', String(windowId), '-resize', '2x2!', '-depth', '8', 'gray:-']),
  ];

  it('plays a film from where it was left, and tells the place at once after a seek', async () => {
    open(address('movie/1000001.mp4'), 60);
    await waitFor('progress');
    expect(all('progress')[0]?.currentTime).toBeGreaterThan(59);
    // A precision of -1 allows a difference of less than 5, so a duration between 175 and 185
    // seconds passes.
    expect(all('progress')[0]?.duration).toBeCloseTo(filmSeconds, -1);
    expect(all('tracks').at(-1)?.tracks).toContainEqual(
      expect.objectContaining({ kind: 'video', selected: true }),
    );
    // A quarter that is still black has the brightness 0, so the darkest one must rise above it
    // before the picture fills the window.
    await vi.waitFor(() => expect(Math.min(...quarters())).toBeGreaterThan(0), { timeout: 30_000 });

    expect(player.pause()).toBe(true);
    await waitFor('paused');
    events.length = 0;
    expect(player.seekBy(60)).toBe(true);
    await waitFor('progress');
    // The seek leads from about 60 to about 120. A report of the old place would stay near 60 and
    // fail here.
    expect(all('progress')[0]?.currentTime).toBeGreaterThan(100);
  });

  it('leaves the taskbar to the main window', async () => {
    const findAtom = (name: string) => ask<number>((done) => client.InternAtom(false, name, done));
    const state = await findAtom('_NET_WM_STATE');
    const skipTaskbar = await findAtom('_NET_WM_STATE_SKIP_TASKBAR');
    open(address('live/1001.ts'));
    // Type 0 accepts a property of whatever type, and 16 counts units of four bytes, so up to 16
    // atoms are read.
    const readStates = () =>
      ask<{ data: Buffer }>((done) => client.GetProperty(0, windowId, state, 0, 0, 16, done));
    await vi.waitFor(
      async () => {
        const { data } = await readStates();
        // The property is a row of 32-bit atoms. The wanted atom is turned into its four bytes in
        // the machine's own order, so that it can be found in the raw data.
        expect(data.includes(Buffer.from(Uint32Array.of(skipTaskbar).buffer))).toBe(true);
      },
      { timeout: 30_000 },
    );
  });

  // Ten seeks swing between 60 and 120 seconds, each started by a `playing` event.
  it('tells no position from before a seek', async () => {
    const [near, far] = [60, 120];
    const strays: unknown[] = [];
    let wanted = near;
    let seeks = 0;
    open(address('movie/1000001.mp4'), near, ({ type, currentTime }) => {
      // 30 is half the distance between the two places, so a report counts as stray when it lies
      // nearer to the other one. With 120 wanted, 61 is off by 59 and is kept as a stray.
      if (type === 'progress' && Math.abs(Number(currentTime) - wanted) > 30) strays.push(currentTime);
      if (type !== 'playing' || seeks === 10) return;
      seeks += 1;
      // At this moment, libmpv has just been asked for the position.
      process.nextTick(() => {
        // `wanted` changes before the seek, so that each later report is judged by the new place.
        // From 60 it becomes 120 and the seek is +60; the next time it becomes 60 and the seek is
        // -60.
        wanted = wanted === near ? far : near;
        player.seekBy(wanted === near ? near - far : far - near);
      });
    });
    await vi.waitFor(() => expect(seeks).toBe(10), { timeout: 30_000 });
    // Waits for one more report after the tenth seek, so that a late stray is still caught by the
    // check below.
    events.length = 0;
    await waitFor('progress');
    expect(strays).toEqual([]);
  });

  it('tells where a paused film still is when it cannot be sought', async () => {
    lab.faults.set({ kind: 'no-ranges' });
    // Slow delivery keeps the wanted position out of what has been read by the time of the seek.
    lab.faults.set({ kind: 'throttle', value: 200_000 });
    open(address('movie/1000001.mp4'));
    await waitFor('progress');
    player.pause();
    await waitFor('paused');
    events.length = 0;
    player.seekBy(120);
    await waitFor('progress');
    // The film began at 0 and the seek asked for 120, so a place below 30 shows that the player
    // tells where it really is.
    expect(all('progress')[0]?.currentTime).toBeLessThan(30);
  });

  it('has a picture at whatever moment of its start it is shown', async () => {
    open(address('movie/1000001.mp4'), 60);
    // Hides and shows the window once in each turn of the event loop until playback begins, which
    // spreads the changes over the whole start.
    while (all('progress').length === 0) {
      player.setVisible(false);
      player.setVisible(true);
      // Without this pause the loop would block the event loop, and the `progress` event that ends
      // it could never arrive.
      await setImmediate();
    }
    await vi.waitFor(() => expect(Math.min(...quarters())).toBeGreaterThan(0), { timeout: 30_000 });
  });

  it.each(['ts', 'm3u8'])(
    'has a whole file when it tells of the end of a short recording (%s)',
    async (kind) => {
      const recording = join(folder, `${kind}.ts`);
      open(address(`live/1001.${kind}`));
      // The recording is requested before the first picture.
      expect(player.setStreamRecord(recording)).toBe(true);
      // Waits for several reports, so that the recording has some content before it is stopped.
      await vi.waitFor(() => expect(all('progress').length).toBeGreaterThan(2), { timeout: 30_000 });
      expect(player.setStreamRecord('')).toBe(true);
      await waitFor('recording-closed', { failed: false });
      const { size } = await stat(recording);
      await player.destroyAsync();
      // The size was taken when the player told of the closing. A different size after its
      // destruction would mean that data was still being written at that time.
      expect(await stat(recording)).toMatchObject({ size });
      // `-xerror` makes ffmpeg stop with a failure at the first error, and `execFileSync` throws
      // on that, so a damaged picture fails the test.
      execFileSync('ffmpeg', ['-v', 'error', '-xerror', '-i', recording, '-map', '0:v', '-f', 'null', '-']);
    },
  );

  it('records across an advert with a clock of its own', async () => {
    // `set` returns a function that takes the fault back, which is handed on as the cleanup.
    onTestFinished(lab.faults.set({ kind: 'adverts' }));
    const recording = join(folder, 'advert.ts');
    open(address('live/1001.m3u8'));
    expect(player.setStreamRecord(recording)).toBe(true);
    await waitFor('progress');
    player.setStreamRecord('');
    await waitFor('recording-closed', { failed: false });
    // Each time the stream's time stamps jump, one packet of the sound and one of the picture can be lost.
    const lostPackets = all('log').filter(({ message }) =>
      String(message).startsWith('Failed writing packet'),
    );
    // At two packets a jump, four jumps lose up to 8 and still pass. A recording that kept failing
    // after an advert would soon exceed the limit.
    expect(lostPackets.length).toBeLessThan(10);
  });

  // At 35 MB a second, two seconds make about 70 MB, after which the server hangs up, and nine
  // make about 315 MB, meant to overfill the cache. The first case must end the stream, the second
  // must resume it without a call of `play`.
  it.each([
    { event: 'hangs up', seconds: 2, wanted: { type: 'ended', reason: 'eof' } },
    { event: 'has filled the cache', seconds: 9, wanted: { type: 'playing' } },
  ])(
    'ends a pause in which nothing more could be recorded, because the server $event',
    async ({ seconds, wanted }) => {
      // A video of noise has 35 MB a second and soon fills the cache.
      const noise = `color=s=1280x720:d=${seconds},noise=alls=100:allf=t`;
      const server = createServer((_request, response) => {
        const maker = spawn('ffmpeg', `-v error -f lavfi -i ${noise} -qscale:v 1 -f mpegts -`.split(' '), {
          stdio: ['ignore', 'pipe', 'ignore'],
        });
        // With a full cache the player stops reading, and ffmpeg would wait for ever to write the
        // rest.
        onTestFinished(() => void maker.kill());
        maker.stdout.pipe(response);
      }).listen(0, '127.0.0.1');
      onTestFinished(() => void server.close());
      // Port 0 lets the system choose a free port, which is known only once the server listens.
      await once(server, 'listening');
      open(`http://127.0.0.1:${(server.address() as AddressInfo).port}/live.ts`);
      await waitFor('progress');
      player.setStreamRecord(join(folder, 'paused.ts'));
      player.pause();
      await waitFor('paused');
      // The start has already brought a `playing` event, which would satisfy the second case at
      // once.
      events.length = 0;
      await waitFor(wanted.type, wanted);
    },
  );

  it('has closed the file, too, when another track ends a recording', async () => {
    // Mapping the tone twice gives the stream two audio tracks, so there is another one to change
    // to.
    const source = '-v error -f lavfi -i testsrc=d=60:s=64x36 -f lavfi -i sine=d=60 -map 0 -map 1 -map 1';
    const stream = execFileSync('ffmpeg', `${source} -b:a 32k -f mpegts -`.split(' '), {
      maxBuffer: 2 ** 24,
    });
    const half = stream.length >> 1;
    const server = createServer().listen(0, '127.0.0.1');
    onTestFinished(() => void server.close());
    await once(server, 'listening');
    open(`http://127.0.0.1:${(server.address() as AddressInfo).port}/live.ts`);
    // The server has no handler of its own. The test takes the request and answers it by hand, and
    // so decides when each half of the stream arrives.
    const [, response] = await once(server, 'request');
    response.write(stream.subarray(0, half));
    await waitFor('progress');

    const recording = join(folder, 'tracks.ts');
    player.setStreamRecord(recording);
    player.setTrack('audio', '2');
    const chosen = expect.objectContaining({ kind: 'audio', id: '2', selected: true });
    // The second half is held back until the new track is selected, so that its packets reach the
    // recorder after the change.
    await waitFor('tracks', { tracks: expect.arrayContaining([chosen]) });
    response.write(stream.subarray(half));
    await waitFor('recording-closed', { failed: true });
    // By this message, `SessionRecorder` recognises that the track was changed.
    await waitFor('log', { message: expect.stringMatching(/^New stream appeared/) });
    const { size } = await stat(recording);
    await player.destroyAsync();
    expect(await stat(recording)).toMatchObject({ size });
  });

  it('tells the end of a film from a film cut off', async () => {
    // Starts at 179 of 180 seconds, so the film runs out by ordinary playback.
    open(await mediaFile('film.mp4'), filmSeconds - 1);
    await waitFor('ended');
    expect(all('ended')).toEqual([{ type: 'ended', reason: 'eof' }]);
    await player.destroyAsync();

    open(await mediaFile('film.mp4'));
    await waitFor('progress');
    // Seeks by the film's whole length, which leads to its end or past it. This must count as an
    // ordinary end, too.
    player.seekBy(filmSeconds);
    await waitFor('ended');
    expect(all('ended')).toEqual([{ type: 'ended', reason: 'eof' }]);
    expect(all('progress').at(-1)?.currentTime).toBeCloseTo(filmSeconds, -1);
    await player.destroyAsync();

    const cutOff = join(folder, 'cut.mkv');
    await copyFile(await mediaFile('film.mkv'), cutOff);
    // If the data is spread evenly, a twentieth of the file holds about 9 of the 180 seconds, so
    // playback from 5 can begin before the data runs out.
    await truncate(cutOff, Math.round((await stat(cutOff)).size / 20));
    open(cutOff, 5);
    await waitFor('ended');
    expect(all('ended')).toEqual([{ type: 'ended', reason: 'error' }]);
    expect(all('error')).toHaveLength(1);
  });

  it('fails on a playlist with nothing in it', async () => {
    const restore = lab.faults.set({ kind: 'empty', path: '/live/' });
    open(address('live/1001.ts'));
    await waitFor('ended', { reason: 'error' });
    restore();
  });

  it.each([
    { kind: 'a list', entry: '#EXTINF:-1,One' },
    { kind: 'HLS' },
    { kind: 'HLS, a connection for each request', connection: 'close' },
    { kind: 'HLS, with a new token each time', hasToken: true },
  ])('fails on a playlist that names itself ($kind)', async (loop) => {
    // A case without an `entry` is an HLS master playlist, whose only variant is the playlist
    // itself.
    const { entry = '#EXT-X-STREAM-INF:BANDWIDTH=1', connection = 'keep-alive', hasToken } = loop;
    let requests = 0;
    const server = createServer(({ headers }, response) => {
      requests += 1;
      response.setHeader('connection', connection);
      // With a token, the address differs in each answer (`?1`, `?2` and so on), so the loop can't
      // be recognised by comparing addresses.
      response.end(`#EXTM3U\n${entry}\nhttp://${headers.host}/self.m3u8${hasToken ? `?${requests}` : ''}\n`);
    }).listen(0, '127.0.0.1');
    onTestFinished(() => void server.close());
    await once(server, 'listening');
    open(`http://127.0.0.1:${(server.address() as AddressInfo).port}/self.m3u8`);
    await waitFor('ended', { reason: 'error' });
    // Ends the player before counting, so that no request comes in after the check.
    await player.destroyAsync();
    expect(requests).toBeLessThan(hasToken ? 3000 : 1000);
  });

  it('fails on a channel whose parts are web pages', async () => {
    // The fault covers `/hls/`, not the playlist's own address under `/live/`, so the failure has
    // to come from the parts.
    lab.faults.set({ kind: 'page', path: '/hls/' });
    open(address('live/1001.m3u8'));
    await waitFor('ended', { reason: 'error' });
  });

  it('fails soon on a film whose index needs a second connection, where one is allowed', async () => {
    lab.faults.set({ kind: 'connections' });
    lab.faults.set({ kind: 'late-index' });
    // Empties the lab's own list in place, so that the requests of earlier tests aren't counted.
    lab.requests.length = 0;
    open(address('movie/1000001.mp4'));
    await waitFor('ended', { reason: 'error' });
    await player.destroyAsync();
    expect(lab.requests.length).toBeLessThan(100);
  });

  it('fails on a seek in a Matroska film that needs a second connection, where one is allowed', async () => {
    lab.faults.set({ kind: 'connections' });
    // With a slow server, libmpv can't reach the wanted position just by reading on.
    lab.faults.set({ kind: 'throttle', value: 100_000 });
    open(address('movie/1000001.mkv'));
    await waitFor('progress');
    player.seekBy(120);
    await waitFor('ended', { reason: 'error' });
    expect(all('ended')).toHaveLength(1);
  });

  it.each(['', '.jpg', '.php'])('plays HLS whose segments end with "%s"', async (value) => {
    lab.faults.set({ kind: 'segments', value });
    open(address('live/1001.m3u8'));
    await waitFor('progress');
  });

  it('reads no file of this machine that a playlist names', async () => {
    // The named file exists and is playable, so an error can't come from a missing file.
    const list = `#EXTM3U\n#EXT-X-TARGETDURATION:32\n#EXTINF:32,\nfile://${await mediaFile('live-0.ts')}\n`;
    const server = createServer((_, response) => response.end(`${list}#EXT-X-ENDLIST\n`));
    server.listen(0, '127.0.0.1');
    onTestFinished(() => void server.close());
    await once(server, 'listening');
    open(`http://127.0.0.1:${(server.address() as AddressInfo).port}/live.m3u8`);
    await waitFor('ended');
    expect(all('ended')).toEqual([{ type: 'ended', reason: 'error' }]);
    expect(all('progress')).toEqual([]);
  });

  it.each([
    ['a playlist', '[playlist]\nFile1='],
    ['HLS', '#EXTM3U\n#EXT-X-TARGETDURATION:32\n#EXTINF:32,\n'],
  ])('reads nothing that a downloaded "film" names (%s)', async (_, list) => {
    const film = join(folder, 'film.mp4');
    // The list lies under the name of an MP4 film, so what the player makes of it depends on the
    // content and not on the ending.
    await writeFile(film, `${list}${await mediaFile('live-0.ts')}\n`);
    open(film);
    await waitFor('ended');
    expect(all('ended')).toEqual([{ type: 'ended', reason: 'error' }]);
    expect(all('progress')).toEqual([]);
  });

  it('plays and ends where the process has another FFmpeg and another allocator, as Electron has', async () => {
    const foreign = join(folder, 'ffmpeg.so');
    const source =
      'void abort(); void avformat_open_input() { abort(); } void avformat_alloc_context() { abort(); }';
    // These functions end the process when called. If libmpv's calls reached them instead of its
    // own FFmpeg, the child would die before it could report success.
    execFileSync('cc', ['-shared', '-fPIC', '-xc', '-', '-o', foreign], { input: source });
    // The system doesn't search this folder, so libmpv can be found only through `libraryPath`.
    const libraryPath = join(folder, 'chosen-libmpv.so');
    await copyFile(locateNativePlayer().libraryPath ?? '', libraryPath);
    // The child exits with 3 if the film plays while both jemalloc and the copied libmpv are
    // loaded, and with 4 if it plays without one of them. A crash or the timeout gives no exit
    // code at all. It exits only after `destroyAsync`, so the ending is tested as well.
    const script = `
      const window = Buffer.alloc(8);
      window.writeUInt32LE(${windowId});
      const options = { libraryPath: ${JSON.stringify(libraryPath)}, nativeWindowHandle: window };
      const { MpvPlayer, preload } = require(${JSON.stringify(addonPath)});
      preload(options.libraryPath);
      const player = new MpvPlayer(options, ({ type }) => {
        const loaded = require('fs').readFileSync('/proc/self/maps', 'utf8');
        const isAsAsked = ['libjemalloc', options.libraryPath].every((name) => loaded.includes(name));
        if (type === 'progress') player.destroyAsync().then(() => process.exit(isAsAsked ? 3 : 4));
      });
      player.load({ url: ${JSON.stringify(await mediaFile('film.mp4'))}, subtitleUrl: '', resumePosition: 0 });`;
    // Libraries in `LD_PRELOAD` come first when symbols are looked up, which puts the foreign
    // functions and the allocator ahead of the usual ones.
    const env = { ...process.env, LD_PRELOAD: `${foreign} libjemalloc.so.2` };
    const { status } = spawnSync(process.execPath, ['-e', script], { env, stdio: 'ignore', timeout: 50_000 });
    expect(status).toBe(3);
  });

  it('is silent and refuses every call once destroyed', async () => {
    open(address('live/1001.ts'));
    await waitFor('playing');
    const destroyed = player.destroyAsync();
    // Counted while the destruction is still under way. Events that were already queued at this
    // point must not be delivered either.
    const told = events.length;
    expect([player.play(), player.setVisible(true), player.seekBy(1)]).toEqual([false, false, false]);
    await destroyed;
    expect(events).toHaveLength(told);
  });
});
