/*
 * Runs the playback engine inside the app's page and checks which subtitles it finds, what it
 * shows at given times and which scripts it loads for that. `buildEngine` bundles the engine's
 * test page, `play` imports the bundle and starts a stream, and `drive` wraps the resulting handle
 * so that the test can steer it. The cases go from a plain film to embedded, external and HLS
 * subtitles. Their order matters: a loaded script stays loaded, so the checks that no probing code
 * is present must come before the first search.
 */
import { once } from 'node:events';
import { mkdtempSync, readFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { pathToFileURL } from 'node:url';
import { startLab } from '@qelvo/lab';
import type { JSHandle, Page } from 'playwright-core';
import { build } from 'vite';
import { onTestFinished } from 'vitest';
import { createTestSession } from '../packages/playback/src/html/testing/session';
import type { Engine, EngineOptions } from './testing/engine.page';
import { expect, test } from './testing/journey';

/** 127.0.0.2 is this machine too, but the app treats it like the address of a distant provider. */
const host = '127.0.0.2';
const root = path.resolve(import.meta.dirname, '..');
/** Words that occur only in the code that looks for tracks and subtitles, or in its libraries. */
const probingWords = /subtitle-probe-|subtitle-extractor|MediaInfoModule|vjs-/;

/** Builds `engine.page.ts` with the app's own Vite configuration, and returns the URL of the script. */
async function buildEngine() {
  const outDir = mkdtempSync(path.join(tmpdir(), 'qelvo-engine-'));
  await build({
    configFile: path.join(root, 'vite.config.ts'),
    root,
    logLevel: 'error',
    build: {
      outDir,
      rolldownOptions: {
        input: path.join(root, 'e2e/testing/engine.page.ts'),
        preserveEntrySignatures: 'strict',
        output: { entryFileNames: 'engine.js' },
      },
    },
  });
  // The build gives the entry a fixed name, so its path is known without a manifest. As a `file:`
  // URL, it also passes the filter in `listLoadedScripts`.
  return pathToFileURL(path.join(outDir, 'engine.js')).href;
}

async function serveTexts(texts: Readonly<Record<string, string>>) {
  const server = createServer(({ url = '' }, response) => {
    // Everything but a playlist is sent as WebVTT, the SRT file included.
    const type = url.endsWith('.m3u8') ? 'application/vnd.apple.mpegurl' : 'text/vtt';
    response.writeHead(200, { 'content-type': type }).end(texts[url]);
  }).listen(0, host);
  onTestFinished(() => void server.close());
  // `address()` returns null until the server listens, and port 0 lets the system choose a free
  // port.
  await once(server, 'listening');
  return `http://${host}:${(server.address() as AddressInfo).port}`;
}

async function listLoadedScripts(page: Page) {
  const scripts: string[] = [];
  const session = await page.context().newCDPSession(page);
  // The listener must be in place before `Debugger.enable`, which makes the browser report the
  // scripts it has already parsed.
  session.on('Debugger.scriptParsed', ({ url }) => url.startsWith('file:') && scripts.push(url));
  await session.send('Debugger.enable');
  await session.detach();
  return scripts;
}

async function listLoadedProbing(page: Page) {
  const scripts = await listLoadedScripts(page);
  // Without this check, an empty result would also be possible when no script was reported at all,
  // and the callers' `toEqual([])` would prove nothing.
  expect(scripts).not.toEqual([]);
  // Searches the contents on disk, because the names of built chunks needn't reveal what is in
  // them.
  return scripts.filter((url) => probingWords.test(readFileSync(new URL(url), 'utf8')));
}

function drive(engine: JSHandle<Engine>) {
  // `evaluate` returns a serialised copy, so `seen` must be fetched again for each look.
  const readSeen = () => engine.evaluate(({ seen }) => seen);
  return {
    evaluate: engine.evaluate.bind(engine),
    readSeen,
    // Looks at the latest status, so an earlier `playing` that was followed by another status
    // doesn't count.
    waitUntilPlaying: () => expect.poll(async () => (await readSeen()).statuses.at(-1)).toBe('playing'),
    findSubtitles: () => engine.evaluate(({ adapter }) => adapter.ensureSubtitleTracks()),
    choose: (trackId: string | null) =>
      engine.evaluate(({ adapter }, id) => adapter.setSubtitleTrack(id), trackId),
    unmount: () => engine.evaluate(({ adapter }) => adapter.unmount()),
    // Polling passes at once if the expected value is already shown. That is why the calls below
    // alternate between a text and null.
    async expectAt(seconds: number, subtitle: string | null) {
      await engine.evaluate(({ standAt }, time) => standAt(time), seconds);
      await expect.poll(async () => (await readSeen()).subtitle).toBe(subtitle);
    },
  };
}

test('the in-page engine finds and shows subtitles, and loads the code for that only when it must', async ({
  start,
}) => {
  const lab = await startLab({ host, items: 10 });
  const film = `${lab.baseUrl}/movie/${lab.panel.username}/${lab.panel.password}/1`;
  const texts = await serveTexts({
    '/film.srt': '1\n00:00:05,000 --> 00:00:06,000\n<i>Salt</i> & pepper\nfor two\n',
    '/master.m3u8': `#EXTM3U
#EXT-X-MEDIA:TYPE=SUBTITLES,GROUP-ID="text",NAME="Dansk",LANGUAGE="da",URI="text.m3u8"
#EXT-X-STREAM-INF:BANDWIDTH=500000,CODECS="avc1.42c01e,mp4a.40.2",SUBTITLES="text"
${film}.m3u8
`,
    '/text.m3u8': '#EXTM3U\n#EXT-X-TARGETDURATION:180\n#EXTINF:180,\ntext.vtt\n#EXT-X-ENDLIST\n',
    '/text.vtt': 'WEBVTT\n\n00:00:10.000 --> 00:00:20.000\nEn lampe mere\n',
  });
  // Starting the app and building the engine don't depend on each other, so they run side by side.
  const [app, engineUrl] = await Promise.all([start({ lab }), buildEngine()]);
  const { page } = app;
  const log: string[] = [];
  page.on('console', (message) => log.push(message.text()));
  expect(await listLoadedProbing(page)).toEqual([]);

  async function play(
    streamUrl: string,
    options: EngineOptions,
    { subtitleUrl = '', showsSubtitles = true } = {},
  ) {
    const session = createTestSession(streamUrl, { isLive: false, subtitleUrl });
    // The arguments become source text in the expression below, so they must survive JSON.
    // `options` is spread last and can override the timeout.
    const input = JSON.stringify([session, { subtitleProbeTimeoutMs: 60_000, ...options }, showsSubtitles]);
    // `import()` is inside a string, because the test runner changes every `import()` that stands in code.
    const engine = drive(
      await page.evaluateHandle<Engine>(`import('${engineUrl}').then((m) => m.startEngine(...${input}))`),
    );
    await engine.waitUntilPlaying();
    return engine;
  }

  const probesOff = { probeVodMetadata: false, enableContainerSubtitleExtraction: false };
  const preview = await play(`${film}.mp4`, probesOff, { showsSubtitles: false });
  await preview.unmount();
  // Playing a film with both probes off must not have loaded any probing code either.
  expect(await listLoadedProbing(page)).toEqual([]);

  // Until `ensureSubtitleTracks` runs, the subtitles are listed but can't be selected.
  const mkv = await play(`${film}.mkv`, { suspendMediaForContainerSubtitleProbe: true });
  const languages = ['English', 'Deutsch', 'Ελληνικά', 'हिन्दी', '繁體中文'];
  const listed = await mkv.evaluate(({ adapter }) => [adapter.getAudioTracks(), adapter.getSubtitleTracks()]);
  expect(listed).toMatchObject([
    ['English', 'Deutsch', 'Español'].map((label) => ({ label })),
    languages.map((label) => ({ label, selectable: false })),
  ]);
  // The counterpart of the empty results above: it shows that `probingWords` does match the built
  // code once it is needed.
  expect(await listLoadedProbing(page)).not.toEqual([]);

  // Moves to 40 seconds before the search, so that the later check of `currentTime` can tell a
  // restored position from a restart at 0.
  await mkv.evaluate(({ standAt, adapter }) => standAt(40).then(adapter.play));
  expect(await mkv.findSubtitles()).toMatchObject(languages.map((label) => ({ label, selectable: true })));
  await mkv.waitUntilPlaying();
  expect(log).toContainEqual(expect.stringContaining('media-restored'));
  expect(await mkv.evaluate(({ video }) => video.currentTime)).toBeGreaterThanOrEqual(40);
  const greekCue = 'Υπάρχει πάντα μία λάμπα ακόμη. 2/36';
  // The number counts from 0 in the order of `languages`, so 2 is Greek.
  expect(await mkv.choose('ext:container:2')).toBe(true);
  // The times lie just inside and just outside a cue from about 5 to 9 seconds. Going from 9.1
  // back to 5.1 also checks that a cue returns after a backward seek.
  await mkv.expectAt(8.9, greekCue);
  await mkv.expectAt(9.1, null);
  await mkv.expectAt(5.1, greekCue);
  await mkv.expectAt(4.9, null);
  await mkv.expectAt(6, greekCue);
  expect(await mkv.choose(null)).toBe(true);
  // At 7 seconds the cue would still be showing, so null can only come from switching the
  // subtitles off.
  await mkv.expectAt(7, null);
  await mkv.unmount();

  const external = await play(`${film}.mp4`, {}, { subtitleUrl: `${texts}/film.srt` });
  expect(await external.findSubtitles()).toMatchObject([
    { id: 'ext:session:0', label: 'External Subtitles' },
  ]);
  await external.choose('ext:session:0');
  // The cue runs from 5 to 6 seconds, with its start included and its end excluded. The `<i>` tags
  // are dropped, `&` is escaped and the line break becomes `<br />`.
  await external.expectAt(5, 'Salt &amp; pepper<br />for two');
  await external.expectAt(6, null);
  await external.expectAt(5.5, 'Salt &amp; pepper<br />for two');
  await external.choose(null);
  await external.expectAt(5.6, null);
  await external.unmount();

  // With these options, only the web player searches for subtitles. It must leave no `video` element behind.
  const listing = await play(`${film}.mp4`, { ...probesOff, enableWebPlayerSubtitleProbe: true });
  const videoCount = await page.locator('video').count();
  expect(await listing.findSubtitles()).toMatchObject([{ status: 'unavailable' }, { status: 'unavailable' }]);
  // Shows that the web player was really loaded. Otherwise an unchanged number of `video` elements
  // would say nothing about its tidying up.
  expect(await listLoadedScripts(page)).toContainEqual(expect.stringContaining('/video.es'));
  expect(await page.locator('video').count()).toBe(videoCount);
  await listing.unmount();

  // Both players get the same master playlist, whose subtitles are a separate WebVTT rendition,
  // and must give the same results.
  for (const player of [
    { preferHlsPlayerForHls: true },
    { enginePreference: 'dash-player-first' },
  ] as const) {
    const stream = await play(`${texts}/master.m3u8`, { ...probesOff, ...player });
    const [track] = await stream.findSubtitles();
    expect(track).toMatchObject({ id: expect.stringContaining('-player:'), label: 'Dansk', language: 'da' });
    await stream.choose(track?.id ?? null);
    await stream.expectAt(15, 'En lampe mere');
    await stream.choose(null);
    // The cue lasts from 10 to 20 seconds, so at 16 it would still show if the track were on.
    await stream.expectAt(16, null);
    // Searching again must not switch the deselected track back on.
    expect(await stream.findSubtitles()).toMatchObject([{ enabled: false }]);
    await stream.unmount();
  }

  expect(log.filter((line) => /-failed|-error/.test(line))).toEqual([]);
  // The film URLs carry the password in their path, so logging one in full would fail here.
  expect(log.join()).not.toContain(lab.panel.password);
});
