import { type App, expect, test } from './testing/journey';

/**
 * The names of the controls in sight whose clicks the system would take for dragging the window. The stand-in has
 * no drag regions, so this follows Electron's rule: the last region in the document that holds a point decides.
 */
const listUnclickable = ({ page }: App) =>
  page.evaluate(() => {
    const regions = [...document.querySelectorAll('*')].flatMap((element) => {
      const style = getComputedStyle(element);
      const kind = style.getPropertyValue('-webkit-app-region');
      const isRegion = kind !== 'none' && style.visibility === 'visible';
      return isRegion ? [{ kind, box: element.getBoundingClientRect() }] : [];
    });
    if (!regions.some(({ kind }) => kind === 'drag'))
      throw new Error('Nothing is there to drag the window by.');
    const isDragged = (x: number, y: number) =>
      regions.findLast(({ box }) => x >= box.left && x < box.right && y >= box.top && y < box.bottom)
        ?.kind === 'drag';
    const controls = document.querySelectorAll('button, a, input, select, [tabindex="0"], .app-shell__modal');
    return [...controls]
      .filter((control) => {
        const { left, width, top } = control.getBoundingClientRect();
        const [x, y] = [left + width / 2, top + 4];
        return control.contains(document.elementFromPoint(x, y)) && isDragged(x, y);
      })
      .map((control) => control.getAttribute('aria-label') ?? control.className);
  });

test('on Windows no control lies on a drag region', async ({ start }) => {
  const app = await start({ provider: 'panel', size: '1024x700', env: { QELVO_PAGE_PLATFORM: 'win32' } });
  const { page } = app;
  await page.getByRole('button', { name: 'Minimize' }).waitFor();
  for (const name of ['Downloads', 'Settings', 'Search', 'Live TV', 'Providers']) {
    await app.goto(`#/${name === 'Live TV' ? 'live' : name.toLowerCase()}`);
    expect(await listUnclickable(app), name).toEqual([]);
  }
});
