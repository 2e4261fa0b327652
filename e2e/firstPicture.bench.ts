import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { setTimeout as delay } from 'node:timers/promises';
import { prepareMedia, startLab } from '@qelvo/lab';
import type { Page } from 'playwright-core';
import { importProvider } from '../scripts/tools/provider.mjs';
import { median, openApp } from './testing/bench';

const starts = 3;
const channelsPerStart = 3;
/** The pause between two actions, because a person looks at the screen before the next key. */
const lookMs = 1000;

/** Measures the `mpv` command from its start to its first picture, with the app's window size and options. */
async function measureCommand(url: string, display: string) {
  const options = ['no-config', 'quiet', 'vo=x11', 'geometry=1440x900', 'sws-fast', 'zimg-fast'];
  options.push('audio-fallback-to-null', 'demuxer-lavf-o=fpsprobesize=0', 'term-playing-msg=first picture');
  const startedAt = performance.now();
  const mpv = spawn('mpv', [...options.map((option) => `--${option}`), url], {
    stdio: ['ignore', 'pipe', 'ignore'],
    env: { ...process.env, DISPLAY: display },
  });
  const exited = once(mpv, 'exit');
  for await (const text of mpv.stdout) {
    if (!String(text).includes('first picture')) continue;
    const ms = performance.now() - startedAt;
    mpv.kill();
    await exited;
    return ms;
  }
  throw new Error('The mpv command showed no picture.');
}

/** Measures from Enter on a channel until the player reports that it plays. Then returns to the list. */
async function measureChannel(page: Page, row: number) {
  await page.locator('.app-shell__live-row').nth(row).focus();
  await delay(lookMs);
  const timing = await page.evaluateHandle(() => ({
    ms: new Promise<number>((resolve) => {
      const onKey = ({ timeStamp }: Event) =>
        window.qelvoDesktop?.onMpvEvent(
          ({ type }) => type === 'playing' && resolve(performance.now() - timeStamp),
        );
      window.addEventListener('keydown', onKey, { capture: true, once: true });
    }),
  }));
  await page.keyboard.press('Enter');
  const ms = await timing.evaluate((result) => result.ms);
  await page.mouse.move(700, 400, { steps: 2 });
  await page.getByRole('button', { name: 'Back to library' }).click();
  await delay(lookMs);
  return ms;
}

/** Measures how long the change from one playing channel to the next takes. */
const measureSwitch = (page: Page, url: string) =>
  page.evaluate(
    async ([url, lookMs]) => {
      const bridge = window.qelvoDesktop;
      if (!bridge) throw new Error('The page has no bridge.');
      const bounds = { x: 0, y: 0, width: 1, height: 1, scaleFactor: 1 };
      const request = {
        playbackSessionId: 'bench',
        isLive: true,
        title: 'Bench',
        url,
        resumePosition: 0,
        bounds,
      };
      const play = (sessionId: string) =>
        new Promise<void>((resolve) => {
          bridge.onMpvEvent(
            (event) => event.sessionId === sessionId && event.type === 'playing' && resolve(),
          );
          void bridge.mpvOpen({ ...request, sessionId });
        });
      await play('before');
      await new Promise((resolve) => setTimeout(resolve, lookMs));
      const startedAt = performance.now();
      await play('after');
      const ms = performance.now() - startedAt;
      await bridge.mpvClose('after');
      return ms;
    },
    [url, lookMs] as const,
  );

export default {
  name: 'From Enter on a channel to its first picture',
  async run() {
    if (spawnSync('mpv', ['--version']).error)
      return { skipped: 'it compares with the mpv command, which is missing' };
    await prepareMedia();
    const lab = await startLab({ items: 2000 });
    const url = `${lab.panel.url}/live/${lab.panel.username}/${lab.panel.password}/1001.ts`;
    const times: Record<'command' | 'first' | 'later' | 'switch', number[]> = {
      command: [],
      first: [],
      later: [],
      switch: [],
    };
    for (let start = 0; start < starts; start += 1) {
      const app = await openApp({ lab: null });
      try {
        await importProvider(app, lab.panel);
        await app.goto('#/live');
        await app.page.locator('.app-shell__playlist-card').first().click();
        for (let row = 0; row < channelsPerStart; row += 1) {
          times[row === 0 ? 'first' : 'later'].push(await measureChannel(app.page, row));
          times.command.push(await measureCommand(url, app.display));
          times.switch.push(await measureSwitch(app.page, url));
          await delay(lookMs);
        }
      } finally {
        await app.close();
      }
    }
    await lab.close();
    const anchor = median(times.command);
    const compare = (ms: number) => `${Math.round(ms)} ms, ${(ms / anchor).toFixed(2)} times that`;
    return {
      'the mpv command': `${Math.round(anchor)} ms`,
      'the first channel (aim: 1.3)': compare(median(times.first)),
      'another from the list (aim: 1.0)': compare(median(times.later)),
      'straight from channel to channel (aim: 1.0)': compare(median(times.switch)),
    };
  },
};
