import type { Page } from 'playwright-core';
import { importPlaylist } from '../scripts/tools/provider.mjs';
import { openApp } from './testing/bench';
import { startLargeProvider } from './testing/largeProvider';

const batchSize = 500;

/** The buttons to press for each edit. The last button starts the edit. */
const edits = {
  lock: ['Add to Favorites', 'Lock selected'],
  copy: ['Add to Favorites', 'Add to favorites', 'Live Favorites'],
  delete: ['Delete Selected', 'Delete'],
};

const findButton = (page: Page, name: string) =>
  page.locator('.tv-shell__header, [role=dialog]').getByRole('button', { name, exact: true });

async function selectBatch(page: Page) {
  if ((await page.locator('[data-id][aria-pressed]').count()) === 0)
    await findButton(page, 'Multi Edit').click();
  await page.locator('.app-shell__live-list').evaluate(async (list, size) => {
    const cards = list.getElementsByTagName('button');
    while (cards.length < size) {
      list.scrollTop = list.scrollHeight;
      await new Promise(requestAnimationFrame);
    }
    for (const card of [...cards].slice(0, size)) if (card.ariaPressed !== 'true') card.click();
    cards[size - 1]?.focus();
  }, batchSize);
}

/** Measures from the last click until the dialog has closed. Long tasks are counted for one more second. */
async function measure(page: Page, buttons: readonly string[]) {
  await selectBatch(page);
  for (const name of buttons.slice(0, -1)) await findButton(page, name).click();
  return findButton(page, buttons.at(-1) ?? '').evaluate(async (button: HTMLElement) => {
    const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
    await wait(1000);
    const longTasks: number[] = [];
    const observer = new PerformanceObserver((found) =>
      longTasks.push(...found.getEntries().map((task) => Math.round(task.duration))),
    );
    observer.observe({ type: 'longtask' });
    const startedAt = performance.now();
    button.click();
    while (button.isConnected) await new Promise(requestAnimationFrame);
    const ms = Math.round(performance.now() - startedAt);
    await wait(1000);
    observer.disconnect();
    return { ms, 'tasks over 50 ms': longTasks.join(' ') || 'none' };
  });
}

export default {
  name: `A batch of ${batchSize} channels out of 2,000`,
  async run() {
    const provider = await startLargeProvider([
      { name: 'Edited', kind: 'live', size: 2000 },
      { name: 'Others', kind: 'live', size: 8000 },
    ]);
    const app = await openApp({ lab: null });
    const { page } = app;
    try {
      await importPlaylist(app, { url: provider.url });
      await page.evaluate(() => location.assign('#/live'));
      await page.getByText('Edited', { exact: true }).click();
      await page.locator('.app-shell__browse-item').first().waitFor();
      const results = [];
      for (const [edit, buttons] of Object.entries(edits))
        results.push({ edit, ...(await measure(page, buttons)) });
      return results;
    } finally {
      await app.close();
      provider.close();
    }
  },
};
