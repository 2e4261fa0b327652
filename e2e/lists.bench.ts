/*
 * Measures what the size of a library costs: the time until a list shows its first row, the time
 * of an arrow key, and the memory and long tasks of scrolling past posters. A run serves generated
 * groups, imports them as one playlist, and then takes the measurements one after another in the
 * same page. Each measurement begins with `open`, which reloads the page, so the elements of the
 * step before are gone. The small and the large list go through the same steps, which makes their
 * numbers comparable.
 */
import { execFileSync } from 'node:child_process';
import type { Page } from 'playwright-core';
import { importPlaylist } from '../scripts/tools/provider.mjs';
import { compare, measureKeys, median, openApp, watchLongTasks } from './testing/bench';
import { type Group, startLargeProvider } from './testing/largeProvider';

const short: Group = { name: 'Short', kind: 'live', size: 100 };
const long: Group = { name: 'Long', kind: 'live', size: 20_000 };
const posters: Group = { name: 'Posters', kind: 'movie', size: 2000 };
/**
 * These fill up the library: 100 groups of 779 are 77,900 items, and with 100, 20,000 and 2,000
 * from the groups above that makes 100,000. If a size changes, the name of the benchmark must
 * change too.
 */
const others = Array.from(
  { length: 100 },
  (_, index): Group => ({ name: `Other ${index}`, kind: 'live', size: 779 }),
);

const itemCard = '.app-shell__browse-item';

/** Reloads the page, opens a playlist, and returns the milliseconds until its first row appears. */
async function open(page: Page, { name, kind }: Group) {
  await page.evaluate((hash) => location.assign(hash), kind === 'live' ? '#/live' : '#/movies');
  // A new hash alone doesn't load the page again, so without the reload a list could still be
  // there from the step before.
  await page.reload();
  return page.getByText(name, { exact: true }).evaluate(async (title: HTMLElement, selector) => {
    const startedAt = performance.now();
    title.click();
    // The page is checked once per frame, so the result is exact to about one frame.
    while (!document.querySelector(selector)) await new Promise(requestAnimationFrame);
    return performance.now() - startedAt;
  }, itemCard);
}

/**
 * Scrolls to the end again and again until the list has `size` buttons, then puts the focus 30
 * rows before the middle. With 60 presses of one row each, the focus goes from index 20 to 80 in
 * the short list, and from 9970 to 10030 in the long one, so it meets neither end.
 */
const loadAll = (page: Page, { size }: Group) =>
  page.locator('.app-shell__live-list').evaluate(async (list, size) => {
    // This collection is live: its length grows as rows are added, without another query.
    const cards = list.getElementsByTagName('button');
    while (cards.length < size) {
      list.scrollTop = list.scrollHeight;
      await new Promise(requestAnimationFrame);
    }
    cards[size / 2 - 30]?.focus();
  }, size);

/** Returns the memory of all browser processes in MB, because the JavaScript heap doesn't contain images. */
async function readMemory(page: Page) {
  const session = await page.context().browser()?.newBrowserCDPSession();
  const answer = await session?.send('SystemInfo.getProcessInfo');
  const ids = answer?.processInfo.map(({ id }) => id).join(',') ?? '';
  // `rss=` leaves out the header, so the output holds only numbers, in KB. Memory that processes
  // share counts once for each of them, so the sum suits comparisons better than absolute
  // statements.
  const sizes = execFileSync('ps', ['-o', 'rss=', '-p', ids], { encoding: 'utf8' }).trim().split(/\s+/);
  return Math.round(sizes.reduce((sum, size) => sum + Number(size), 0) / 1024);
}

/** Scrolls from poster to poster, and waits until each one is drawn before it goes on to the next. */
async function scrollPastPosters(page: Page) {
  await page.getByTitle('Switch to Grid').click();
  const list = page.locator('.app-shell__browse-scroll');
  await list.locator('canvas').first().waitFor();
  // The watch must begin after `open`, because a reload would end it, and before the first scroll.
  const longTasks = await watchLongTasks(page);
  const memory = [await readMemory(page)];
  for (let start = 0; start < posters.size; start += 250) {
    await list.evaluate(async (list, start) => {
      const cards = list.getElementsByTagName('button');
      for (let index = start; index < start + 250; index += 1) {
        while (!cards[index]) await new Promise(requestAnimationFrame);
        cards[index]?.scrollIntoView({ block: 'nearest' });
        while (!cards[index]?.querySelector('canvas')) await new Promise(requestAnimationFrame);
      }
    }, start);
    // The eight steps of 250 posters add eight readings to the one taken before scrolling, so the
    // result has nine.
    memory.push(await readMemory(page));
  }
  return { memory, longTasks: await longTasks.jsonValue() };
}

export default {
  name: 'Lists in a library of 100,000 items',
  async run() {
    const provider = await startLargeProvider([short, long, posters, ...others]);
    const app = await openApp({ lab: null });
    const { page } = app;
    try {
      await importPlaylist(app, { url: provider.url });
      // The posters are measured first: after the long list, the browser would be busy freeing memory.
      await open(page, posters);
      const { memory, longTasks } = await scrollPastPosters(page);

      const firstRows = { short: [] as number[], long: [] as number[] };
      for (let turn = 0; turn < 5; turn += 1) {
        // The two lists take turns, so a slow phase of the machine affects both, and the median
        // drops single outliers.
        firstRows.short.push(await open(page, short));
        firstRows.long.push(await open(page, long));
      }

      const measureAmong = async (group: Group) => {
        await open(page, group);
        await loadAll(page, group);
        return measureKeys(page, Array(60).fill('ArrowDown'), 30);
      };
      // The second call starts only when the first has ended, because both use the same page.
      const [amongFew, amongMany] = [await measureAmong(short), await measureAmong(long)];
      return {
        'first rows of 100 and of 20,000': compare(median(firstRows.short), median(firstRows.long)),
        'an arrow key among 100 rows and among 20,000': compare(amongFew, amongMany),
        'tasks over 50 ms while scrolling past 2,000 posters':
          longTasks.length > 0 ? `${longTasks.length}, the longest ${Math.max(...longTasks)} ms` : 'none',
        'memory after every 250 of them': `${memory.join(' ')} MB`,
      };
    } finally {
      // The app closes first, so the provider can still answer it until then.
      await app.close();
      provider.close();
    }
  },
};
