import { once } from 'node:events';
import { writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import path from 'node:path';
import { pathToFileURL } from 'node:url';
import { mediaFile, startLab } from '@qelvo/lab';
import { onTestFinished } from 'vitest';
import { importPlaylist } from '../scripts/tools/provider.mjs';
import { type App, expect, test } from './testing/journey';

/**
 * This address belongs to the same machine, but the app treats it like a real provider's address: it loads
 * previews through its proxy.
 */
const host = '127.0.0.2';

async function openList(app: App, name: string) {
  await app.goto('#/live');
  await app.page.getByText(name, { exact: true }).click();
  await app.page.locator('.app-shell__live-row').first().waitFor();
}

async function openGuide(app: App) {
  await app.page.getByTitle('TV Guide').click();
  await app.page.locator('.tv-guide__grid :focus').waitFor();
}

const readFocusedRow = (app: App) =>
  app.page.evaluate(() => Number(document.activeElement?.closest<HTMLElement>('[data-row]')?.dataset.row));

/** Presses Down until this row has the focus. The grid ignores a press that comes too soon. */
async function runDownTo(app: App, row: number) {
  while ((await readFocusedRow(app)) < row) await app.press('Down');
}

const readPreview = (app: App) =>
  app.page
    .locator('.tv-guide video')
    .evaluate(({ muted, paused, currentTime, videoWidth }: HTMLVideoElement) => ({
      muted,
      currentTime,
      isShowing: !paused && videoWidth > 0,
    }));

async function expectMovingPreview(app: App) {
  await expect.poll(() => readPreview(app)).toMatchObject({ isShowing: true, muted: true });
  const { currentTime } = await readPreview(app);
  await expect.poll(async () => (await readPreview(app)).currentTime).toBeGreaterThan(currentTime + 0.5);
}

/** Returns a list of the steps that the preview's player logs from now on, such as "mpegts-start". */
function recordEngineSteps({ page }: App) {
  const steps: string[] = [];
  page.on('console', (message) => {
    const [, step] =
      /^\[playback\] (\S+-(?:start|restart|retry)|native-failed|terminal-failure)/.exec(message.text()) ?? [];
    if (step) steps.push(step);
  });
  return steps;
}

test('a panel: what is on, a past programme again, and every channel of a long list', async ({ start }) => {
  const lab = await startLab({ host });
  const app = await start({ lab, provider: 'panel' });
  const { page } = app;

  await openList(app, 'Living Room');
  await page
    .locator('.app-shell__live-row', { hasText: 'Kestrel News' })
    .getByText('Evening Bulletin')
    .waitFor();
  await openGuide(app);
  await expect.poll(app.focused).toContain('The Harbour Kitchen');
  await expectMovingPreview(app);

  // If the first programme of the day is on now, there is no past one to play.
  const past = page.locator('[data-row="0"] .tv-guide__programme--past');
  if ((await past.count()) > 0) {
    await app.press('Left');
    const cell = await app.focused();
    await app.press('Enter');
    await app.waitUntilPlaying();
    expect(lab.requests.some(({ url }) => /^\/timeshift\/.*\/1001\./.test(url))).toBe(true);
    await app.press('Esc');
    await expect.poll(app.focused).toBe(cell);
    await expectMovingPreview(app);
  }

  // Escape is pressed twice from within the page, so that a busy machine can't cause a delay between the two.
  await page.evaluate(async () => {
    for (let count = 0; count < 2; count++) {
      document.activeElement?.dispatchEvent(
        new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }),
      );
      await new Promise((resolve) => setTimeout(resolve));
    }
  });
  await expect.poll(app.focused).toContain('Tideline One HD');
  expect(await page.locator('.tv-guide').count()).toBe(0);

  await openList(app, 'Sport, every arena');
  lab.faults.set({ kind: 'silent', action: 'get_simple_data_table', times: 1 });
  await openGuide(app);
  const spinners = page.getByLabel('Loading guide…');
  await expect.poll(() => spinners.count()).toBe(1);
  await spinners.waitFor({ state: 'detached' });

  const lastRow = page.locator('[data-row="308"]');
  await page.locator('.tv-guide__grid').hover();
  while ((await lastRow.count()) === 0) await page.mouse.wheel(0, 2000);
  await page.mouse.wheel(0, 4000);
  await lastRow.locator('.tv-guide__programme--live').waitFor();
  await page.getByRole('button', { name: 'Close' }).click();
  await page.locator('.tv-guide').waitFor({ state: 'detached' });
});

test('MPEG-TS channels: one stream at a time, and a dead channel', async ({ start }) => {
  const lab = await startLab({ host, items: 2000 });
  const app = await start({ lab, provider: 'playlist' });
  const steps = recordEngineSteps(app);

  await openList(app, 'Deutschland');
  await openGuide(app);
  await expectMovingPreview(app);
  expect(steps).toEqual(['native-failed', 'mpegts-start']);

  for (const row of [1, 25, 50]) {
    await runDownTo(app, row);
    await expectMovingPreview(app);
  }
  await app.press('Enter');
  await app.waitUntilPlaying();
  expect(lab.streams).toEqual({ open: 1, most: 1 });
  await app.press('Esc');
  await expect.poll(() => readFocusedRow(app)).toBe(50);
  await expectMovingPreview(app);

  const mend = lab.faults.set({ kind: 'status', value: 404, path: '/live/' });
  steps.length = 0;
  await runDownTo(app, 51);
  await expect
    .poll(() => steps.join(' '))
    .toBe('native-failed mpegts-start format-retry native-failed hls-player-start terminal-failure');
  expect((await readPreview(app)).isShowing).toBe(false);
  mend();
  await runDownTo(app, 52);
  await expectMovingPreview(app);

  await app.press('Esc');
  await expect.poll(() => lab.streams).toEqual({ open: 0, most: 1 });
});

/** Serves an M3U list of three channels, whose URLs and segments name files on this computer. */
async function serveLocalFiles(video: string, segment: string) {
  const server = createServer(({ url, headers }, response) => {
    const entries = [video, segment, `http://${headers.host}/live.m3u8`].map(
      (file) => `#EXTINF:-1,A\n${file}\n`,
    );
    const playlist = `#EXT-X-TARGETDURATION:4\n#EXTINF:4,\n${segment}\n`;
    response.writeHead(200, { 'access-control-allow-origin': '*' });
    response.end(`#EXTM3U\n${url === '/live.m3u8' ? playlist : entries.join('')}`);
  }).listen(0, '127.0.0.1');
  onTestFinished(() => void server.close());
  await once(server, 'listening');
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}/list.m3u`;
}

test('a list can name files on this computer, but the preview reads none', async ({ start }) => {
  const app = await start();
  const { page } = app;
  const video = pathToFileURL(await mediaFile('notice.mp4')).href;
  const segment = pathToFileURL(path.join(app.folder, 'segment.ts')).href;
  const answer = await fetch(`${app.lab.baseUrl}/hls/1/0.ts`);
  writeFileSync(new URL(segment), Buffer.from(await answer.arrayBuffer()));
  await importPlaylist(app, { url: await serveLocalFiles(video, segment) });

  const steps = recordEngineSteps(app);
  const refused: string[] = [];
  page.on('requestfailed', (request) => refused.push(request.url()));
  await openList(app, 'Isles Community List');
  await openGuide(app);
  for (const row of [0, 1]) {
    await runDownTo(app, row);
    await expect.poll(() => steps.at(-1)).toBe('terminal-failure');
    steps.length = 0;
  }
  await runDownTo(app, 2);
  await expect.poll(() => refused).toContain(segment);
});
