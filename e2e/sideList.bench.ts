/*
 * Compares how the player's side list performs with a small group and with a very large one. `run`
 * serves both groups from one provider, imports its playlist and calls `measure` for them in turn.
 * `measure` opens the first channel and returns three durations in milliseconds, built on
 * `measureClick`, which takes its times inside the page. Medians over the turns then go to
 * `compare`.
 */
import type { Page } from 'playwright-core';
import { importPlaylist } from '../scripts/tools/provider.mjs';
import { compare, median, openApp } from './testing/bench';
import { type Group, startLargeProvider } from './testing/largeProvider';

const short: Group = { name: 'Short', kind: 'live', size: 100 };
const long: Group = { name: 'Long', kind: 'live', size: 20_000 };

/** Measures from a click on `pressed` to the end of the first frame that contains `awaited`. */
const measureClick = (page: Page, pressed: string, awaited: string) =>
  page
    .locator(pressed)
    .first()
    .evaluate(async (element: HTMLElement, selector) => {
      // Both times come from the page's own clock, so the round trip between Playwright and the
      // page isn't counted.
      const startedAt = performance.now();
      element.click();
      // The body runs before the test, so at least one frame passes even if `awaited` already
      // matches.
      do await new Promise(requestAnimationFrame);
      while (!document.querySelector(selector));
      // Frame callbacks run before the browser lays out and paints. The timer fires in a later
      // task, so that work is counted too.
      await new Promise((resolve) => setTimeout(resolve));
      return performance.now() - startedAt;
    }, awaited);

async function measure(page: Page, { name, size }: Group) {
  const listButton = '.app-playback button[aria-label="Categories"]';
  await page.evaluate(() => location.assign('#/live'));
  await page.getByText(name, { exact: true }).click();
  const ready = await measureClick(page, '.app-shell__live-row', listButton);
  const readyAt = performance.now();
  // A missing list counts as height 0. With 100 channels the list must be taller than 8,000
  // pixels, with 20,000 taller than 1,600,000.
  await page.waitForFunction(
    (count) => (document.querySelector('.app-playback__siblings-list')?.scrollHeight ?? 0) > count * 80,
    size,
  );
  // `readyAt` is from the test's clock and `ready` from the page's. Only durations are added, so
  // the clocks needn't agree: 40 ms until ready and 60 ms more give 100.
  const whole = ready + performance.now() - readyAt;
  const openings: number[] = [];
  for (let turn = 0; turn < 5; turn += 1) {
    // The pauses differ, so that the clicks come at different moments of a frame.
    await page.waitForTimeout(300 + turn * 3);
    // Waits for a focused item, so the figure includes moving the focus into the list.
    openings.push(await measureClick(page, listButton, '.app-playback__siblings-item:focus'));
    await page.keyboard.press('Escape');
  }
  await page.keyboard.press('Escape');
  return { ready, whole, opening: median(openings) };
}

export default {
  name: "The player's side list, with 100 channels and with 20,000",
  async run() {
    const provider = await startLargeProvider([short, long]);
    const app = await openApp({ lab: null });
    try {
      await importPlaylist(app, { url: provider.url });
      const turns: Record<'few' | 'many', Awaited<ReturnType<typeof measure>>>[] = [];
      for (let turn = 0; turn < 5; turn += 1) {
        // The two groups alternate, so a machine that slows down during the run affects both
        // figures alike.
        turns.push({ few: await measure(app.page, short), many: await measure(app.page, long) });
      }
      // `opening` is already a median of five clicks, so here it becomes a median of medians, and
      // one slow click hardly moves it.
      const compareTurns = (figure: 'ready' | 'whole' | 'opening') =>
        compare(median(turns.map(({ few }) => few[figure])), median(turns.map(({ many }) => many[figure])));
      return {
        'from choosing the first channel until the list can be opened': compareTurns('ready'),
        'until it holds all channels': compareTurns('whole'),
        'opening it (aim: 2 times)': compareTurns('opening'),
      };
    } finally {
      await app.close();
      provider.close();
    }
  },
};
