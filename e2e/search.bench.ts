/*
 * Measures how long the search takes to show results, for a small and a large library. A library
 * is imported in one run of the app and searched in later runs with the same profile, first while
 * the provider answers and then while it is silent. Each run starts the app anew, so the first
 * search in it is reported apart from the later ones.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { startLab } from '@qelvo/lab';
import type { Page } from 'playwright-core';
import { importProvider } from '../scripts/tools/provider.mjs';
import { median, openApp, stopRecordingAnswers, watchLongTasks } from './testing/bench';

const searchDelayMs = 300;
const catalogueTimeoutMs = 120_000;
const laterQueries = ['a', 'lamp', 'night', 'e', 'ferry'];

/** Returns how long a search takes until results are shown. The delay before the search isn't counted. */
async function measureSearch(page: Page, query: string) {
  const box = page.locator('.desktop-sidebar__search input');
  await box.fill('');
  await page.locator('.app-search__results').waitFor({ state: 'attached' });
  // The promise is wrapped in an object because `evaluateHandle` would wait for a bare one, and
  // the text that settles it is only filled in afterwards.
  const watch = await box.evaluateHandle((input) => ({
    time: new Promise<number>((resolve) => {
      async function waitForHits({ timeStamp }: Event) {
        while (!document.querySelector('.app-search__card, .app-search__no-results'))
          await new Promise(requestAnimationFrame);
        // A frame's callback runs before the frame is painted. The timeout lets the painting
        // happen first. Both times count from the same origin, so their difference is the time
        // since the input.
        setTimeout(() => resolve(performance.now() - timeStamp));
      }
      input.addEventListener('input', waitForHits, { once: true });
    }),
  }));
  await box.fill(query);
  // With 340 ms between input and results, 40 ms are reported.
  return (await watch.evaluate(({ time }) => time)) - searchDelayMs;
}

async function measureLaterSearches(page: Page) {
  const times: number[] = [];
  for (const query of laterQueries) times.push(await measureSearch(page, query));
  return Math.round(median(times));
}

async function measureLibrary(items: number) {
  const lab = await startLab({ items });
  const profile = mkdtempSync(path.join(tmpdir(), 'qelvo-bench-'));
  // Closes the app even if the measurement fails, which frees the profile for the next start. The
  // lab isn't handed over, because it has to outlive the single runs.
  async function afterStart<Result>(use: (app: Awaited<ReturnType<typeof openApp>>) => Promise<Result>) {
    const app = await openApp({ lab: null, profile });
    return use(app).finally(() => app.close());
  }
  try {
    await afterStart((app) => importProvider(app, lab.panel));
    const answering = await afterStart(async ({ page }) => {
      await stopRecordingAnswers(page);
      const first = Math.round(await measureSearch(page, 'the'));
      // Watching starts after the first search and ends when the results are no longer busy, so
      // only tasks during the rest of the loading are listed.
      const longTasks = await watchLongTasks(page);
      await page.locator('.app-search__results[aria-busy="false"]').waitFor({ timeout: catalogueTimeoutMs });
      const whileLoading = (await longTasks.jsonValue()).map(Math.round).join(' ') || 'none';
      // The later searches run after the catalogue has loaded, unlike the first one.
      return { first, later: await measureLaterSearches(page), 'tasks over 50 ms': whileLoading };
    });
    lab.faults.set({ kind: 'silent' });
    const silent = await afterStart(async ({ page }) => ({
      'silent, first': Math.round(await measureSearch(page, 'the')),
      'silent, later': await measureLaterSearches(page),
    }));
    return { items, ...answering, ...silent };
  } finally {
    // Runs after a failure too, so that neither the server nor the temporary profile is left
    // behind.
    await lab.close();
    rmSync(profile, { recursive: true, force: true });
  }
}

export default {
  name: 'Search: milliseconds to painted hits, and long tasks while the catalogue loads',
  // The second library starts only when the first is finished, so they don't slow each other down.
  run: async () => [await measureLibrary(1000), await measureLibrary(100_000)],
};
