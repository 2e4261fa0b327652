import { readdirSync, readFileSync, readlinkSync } from 'node:fs';
import { setTimeout as delay } from 'node:timers/promises';
import { type Lab, prepareMedia, startLab } from '@qelvo/lab';
import type { Page } from 'playwright-core';
import type { DrivenApp } from '../scripts/drive.mjs';
import { importProvider } from '../scripts/tools/provider.mjs';
import { openApp } from './testing/bench';
import { waitUntilPlaying } from './testing/player';

/** The pause before each measurement. Idle connections close in this time. */
const restMs = 8000;
const playTimeoutMs = 30_000;
/**
 * The number of titles that are played in turn. Each of them resumes where it last stopped, so a single title
 * would soon reach its end.
 */
const titlesInTurn = 6;
const screens = ['Movies', 'Series', 'Live TV'];
/**
 * How many times `goRound` runs before each of the three measurements. The first runs fill the caches, so
 * only memory that grows after the first measurement is a leak.
 */
const roundsBetweenReadings = [2, 6, 6].map((turns) => turns * titlesInTurn * screens.length);

const toMegabytes = (bytes: number) => Number((bytes / 2 ** 20).toFixed(1));

async function watch(page: Page) {
  await waitUntilPlaying(page, playTimeoutMs);
  await page.keyboard.press('Escape');
  await page.locator('.app-playback').waitFor({ state: 'detached' });
}

/** Opens a list, a title's page and the player. Every third round plays a channel from its list instead. */
async function goRound({ page }: DrivenApp, round: number) {
  const screen = screens[round % screens.length] ?? '';
  await page.locator('.desktop-sidebar').getByTitle(screen).click();
  await page.getByRole('heading', { level: 1, name: screen, exact: true }).waitFor();
  await page.locator('.app-shell__playlist-card').first().click();
  await page
    .locator('.app-shell__browse-item')
    .nth(Math.floor(round / screens.length) % titlesInTurn)
    .click();
  if (screen === 'Movies') await page.locator('[data-action-id="playback"]').click();
  if (screen === 'Series') await page.locator('.app-shell__episode-card').first().click();
  await watch(page);
}

function readHost(pid: number) {
  const files = readdirSync(`/proc/${pid}/fd`).map((name) => readlinkSync(`/proc/${pid}/fd/${name}`));
  const status = readFileSync(`/proc/${pid}/status`, 'utf8');
  const readNumber = (name: string) => Number(new RegExp(`${name}:\\s*(\\d+)`).exec(status)?.[1]);
  return {
    'host MB': toMegabytes(readNumber('VmRSS') * 1024),
    threads: readNumber('Threads'),
    files: files.length,
    sockets: files.filter((file) => file.startsWith('socket:')).length,
  };
}

async function takeReading(app: DrivenApp, lab: Lab) {
  await app.goto('#/settings');
  await delay(restMs);
  const session = await app.page.context().newCDPSession(app.page);
  // The garbage is collected three times, because an object can be freed only after those that refer to it.
  for (let pass = 0; pass < 3; pass++) await session.send('HeapProfiler.collectGarbage');
  const { usedSize } = await session.send('Runtime.getHeapUsage');
  const { nodes, jsEventListeners } = await session.send('Memory.getDOMCounters');
  await session.detach();
  return {
    'heap MB': toMegabytes(usedSize),
    listeners: jsEventListeners,
    nodes,
    streams: lab.streams.open,
    ...readHost(app.hostPid),
  };
}

export default {
  name: 'What stays after over 200 rounds of opening a list, a page and the player (aim: nothing)',
  async run() {
    await prepareMedia();
    const lab = await startLab({ items: 2000 });
    const app = await openApp({ lab });
    try {
      await importProvider(app, lab.panel);
      const readings: object[] = [];
      let round = 0;
      for (const count of roundsBetweenReadings) {
        for (const end = round + count; round < end; round++) {
          await goRound(app, round).catch((cause: unknown) => {
            throw new Error(`Round ${round} failed after ${JSON.stringify(readings)}`, { cause });
          });
        }
        readings.push({ rounds: round, ...(await takeReading(app, lab)) });
      }
      return readings;
    } finally {
      await app.close();
      await lab.close();
    }
  },
};
