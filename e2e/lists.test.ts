import { type App, expect, test } from './testing/journey';

const playlistCards = '.app-shell__playlist-card';
const channelCards = '.app-shell__live-row';
const posterCards = '.app-shell__poster-card';

/** Returns the index of the card that has the focus and is completely visible, or -1 if there is none. */
const findFocusedRow = (app: App, cards: string) =>
  app.page.locator(cards).evaluateAll((all) =>
    all.findIndex((card) => {
      const { top, bottom } = card.getBoundingClientRect();
      return card === document.activeElement && top > 80 && bottom < window.innerHeight;
    }),
  );

const isFocusIn = (app: App, selector: string) =>
  app.page.evaluate((area) => document.activeElement?.closest(area) != null, selector);

async function walkDownTo(app: App, cards: string, row: number) {
  for (let next = (await findFocusedRow(app, cards)) + 1; next <= row; next += 1) {
    await app.page.locator(cards).nth(next).waitFor({ state: 'attached' });
    await app.press('Down');
    expect(await findFocusedRow(app, cards)).toBe(next);
  }
}

test('the keys lead through the lists, and posters that never answer hold nothing up', async ({ start }) => {
  const app = await start({ provider: 'panel', hasSettings: false, size: '1024x1400' });
  const { page, lab } = app;

  await app.goto('#/live');
  await walkDownTo(app, playlistCards, 0);
  await app.press('Up');
  expect(await isFocusIn(app, '.tv-shell__header')).toBe(true);
  await walkDownTo(app, playlistCards, 1);
  await app.press('Left');
  expect(await isFocusIn(app, '.desktop-sidebar')).toBe(true);
  // The sidebar has two columns, so the first Right only moves to the tile beside this one.
  await app.press('Right Right Enter');

  // The first channels don't fill this window, so more must load without any scrolling.
  await page.locator(channelCards).nth(24).waitFor();
  await expect.poll(() => findFocusedRow(app, channelCards)).toBe(0);
  await walkDownTo(app, channelCards, 102);
  await app.press('Left');
  await expect.poll(() => findFocusedRow(app, playlistCards)).toBe(1);

  // The search box gets the keys while the user types. After Esc, the list gets them again.
  await app.press('Control+f');
  await expect.poll(() => isFocusIn(app, '.app-shell__desktop-route-search')).toBe(true);
  await page.keyboard.type('isles');
  await expect.poll(() => page.locator(playlistCards).count()).toBe(1);
  await app.press('Esc');
  await app.press('Down');
  await expect.poll(() => isFocusIn(app, playlistCards)).toBe(true);

  const askedAt: number[] = [];
  const network = await page.context().newCDPSession(page);
  network.on('Network.requestWillBeSent', ({ request, timestamp }) => {
    if (request.url.includes('/art/posters/')) askedAt.push(timestamp);
  });
  await network.send('Network.enable');
  const letPostersAnswer = lab.faults.set({ kind: 'silent', path: '/art/posters/' });
  await app.goto('#/movies');
  await page.locator(playlistCards).first().click();
  await expect.poll(() => askedAt.length).toBeGreaterThan(12);
  // Six posters load at once, and the next six only when the first have timed out after 8 seconds.
  const turns = askedAt.slice(0, 13).map((time) => Math.round((time - Math.min(...askedAt)) / 8));
  expect(turns.join('')).toBe('0000001111112');
  await page.getByTitle('Switch to Grid').click();
  await page.locator(posterCards).first().locator('.is-fallback').waitFor();
  letPostersAnswer();

  // A poster that is far outside the visible part of the list gives up its picture.
  const farPoster = page.locator(posterCards).nth(59);
  await page.locator(posterCards).last().scrollIntoViewIfNeeded();
  await farPoster.scrollIntoViewIfNeeded();
  await farPoster.locator('canvas').waitFor();
  await page.locator(posterCards).first().scrollIntoViewIfNeeded();
  await farPoster.locator('canvas').waitFor({ state: 'detached' });

  // The card that had the focus must not keep a closed list in memory.
  await page.locator(posterCards).first().focus();
  const card = await page.evaluateHandle(() => new WeakRef(document.activeElement ?? document));
  await page.locator('.desktop-sidebar').getByTitle('Downloads').click();
  await expect
    .poll(async () => {
      await page.requestGC();
      return card.evaluate((held) => held.deref() === undefined);
    })
    .toBe(true);
});
