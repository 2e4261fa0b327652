import { startLab } from '@qelvo/lab';
import type { Page } from 'playwright-core';
import { importPlaylist } from '../scripts/tools/provider.mjs';
import { compare, measureKeys, openApp } from './testing/bench';
import { type Group, startLargeProvider } from './testing/largeProvider';

/** The grid ignores a key that is repeated sooner than this. */
const pauseMs = 150;
const keys = ['ArrowUp', 'ArrowDown', 'ArrowUp'].flatMap((key) => Array<string>(20).fill(key));

/** Scrolls until the guide has all its channels, and moves the mouse to the last row. */
async function openWholeGuide(page: Page, { name, size }: Group) {
  await page.evaluate(() => location.assign('#/live'));
  await page.reload();
  await page.getByText(name, { exact: true }).click();
  await page.locator('.app-shell__live-row').first().waitFor();
  await page.getByTitle('TV Guide').click();
  await page.locator('.tv-guide__programme--live:focus').waitFor();
  await page.locator('.tv-guide__grid').evaluate(async (grid, size) => {
    const rows = grid.getElementsByClassName('tv-guide__row');
    do {
      grid.scrollTop = grid.scrollHeight;
      await new Promise(requestAnimationFrame);
    } while (rows.length < size);
    grid.scrollTop = grid.scrollHeight;
  }, size);
  await page.locator(`[data-row="${size - 1}"] .tv-guide__programme--live`).hover();
}

export default {
  name: 'The full programme guide',
  async run() {
    const lab = await startLab({ items: 100 });
    const { url, username, password } = lab.panel;
    const guideUrl = `${url}/player_api.php?username=${username}&password=${password}&stream_id=1001`;
    const few: Group = { name: 'Few', kind: 'live', size: 25, guideUrl };
    const many: Group = { name: 'Many', kind: 'live', size: 2500, guideUrl };
    const provider = await startLargeProvider([few, many]);
    const app = await openApp({ lab: null });
    try {
      await importPlaylist(app, { url: provider.url });
      const measureAmong = async (group: Group) => {
        await openWholeGuide(app.page, group);
        return measureKeys(app.page, keys, pauseMs);
      };
      const [amongFew, amongMany] = [await measureAmong(few), await measureAmong(many)];
      return { 'an arrow key among 25 channels and among 2,500': compare(amongFew, amongMany) };
    } finally {
      await app.close();
      provider.close();
      await lab.close();
    }
  },
};
