/*
 * Walks through the app as it looks on Windows and checks that no control lies where a click would
 * drag the window. At each stop `check` waits for one element of the view, and then the page
 * itself compares the boxes of its controls with the boxes of its drag regions. An empty list
 * passes; otherwise the failure shows the controls by label or class.
 */
import { type App, expect, test } from './testing/journey';

/**
 * Returns the names of visible controls that can't be clicked, because they lie where the window can be
 * dragged.
 */
const listUnclickable = ({ page }: App) =>
  page.evaluate(() => {
    // Boxes of the kind "no-drag" are collected too, since one that comes later in the document
    // cancels a drag region beneath it.
    const regions = [...document.querySelectorAll('*')].flatMap((element) => {
      const style = getComputedStyle(element);
      const kind = style.getPropertyValue('-webkit-app-region');
      const isRegion = kind !== 'none' && style.visibility === 'visible';
      return isRegion ? [{ kind, box: element.getBoundingClientRect() }] : [];
    });
    // Without a drag region the list below would be empty, and the test would pass without having
    // checked anything.
    if (!regions.some(({ kind }) => kind === 'drag'))
      throw new Error('Nothing is there to drag the window by.');
    // Where such regions overlap, the last one in the document counts, as in Electron.
    const isDragged = (x: number, y: number) =>
      regions.findLast(({ box }) => x >= box.left && x < box.right && y >= box.top && y < box.bottom)
        ?.kind === 'drag';
    const controls = document.querySelectorAll('button, a, input, select, [tabindex="0"], [role="dialog"]');
    return [...controls]
      .filter((control) => {
        const { left, width, top } = control.getBoundingClientRect();
        // A control at left 100 and top 10 that is 40 wide is probed at (120, 14). So near the top
        // edge, a drag strip that covers only the upper part is noticed.
        const [x, y] = [left + width / 2, top + 4];
        // `elementFromPoint` gives null outside the viewport and `contains(null)` is false, so
        // controls that are scrolled away or covered are skipped.
        return control.contains(document.elementFromPoint(x, y)) && isDragged(x, y);
      })
      .map((control) => control.getAttribute('aria-label') ?? control.className);
  });

test('on Windows no control lies on a drag region', async ({ start }) => {
  const app = await start({ provider: 'panel', size: '1024x700', env: { QELVO_PAGE_PLATFORM: 'win32' } });
  const { page } = app;
  await page.getByRole('button', { name: 'Minimize' }).waitFor();
  const check = async (place: string, selector: string) => {
    await page.locator(selector).first().waitFor();
    expect(await listUnclickable(app), place).toEqual([]);
  };
  await check('Providers', '.tv-shell__header');
  await page.getByRole('button', { name: 'Add with Xtream Codes' }).first().click();
  await check('a dialog', '[role="dialog"]');
  await app.press('Esc');
  await app.goto('#/search');
  await check('Search', '.desktop-sidebar');

  await app.goto('#/movies');
  await page.locator('.app-shell__playlist-card').first().click();
  await check('Movies', '.app-shell__vod-row');
  await page.locator('.app-shell__vod-row').first().click();
  await check("a film's page", '.app-shell__vod-detail button');
  await page.getByRole('button', { name: 'Start Watching' }).click();
  await app.waitUntilPlaying();
  await page.mouse.move(500, 300);
  await check('the player', '.app-playback__desktop-back:not(.app-playback__desktop-back--hidden)');
});
