import { type App, expect, test } from './testing/journey';

const playlistCards = '.app-shell__playlist-card';
const channelCards = '.app-shell__live-row';
const posterCards = '.app-shell__poster-card';

/** Which of these cards has the focus and can be seen whole; -1 when none. */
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
  // The first arrow goes to the tile beside this one.
  await app.press('Right Right Enter');

  // The first batch doesn't fill this window, and more come without any scrolling.
  await page.locator(channelCards).nth(24).waitFor();
  await expect.poll(() => findFocusedRow(app, channelCards)).toBe(0);
  await walkDownTo(app, channelCards, 102);
  await app.press('Left');
  await expect.poll(() => findFocusedRow(app, playlistCards)).toBe(1);

  // The search box keeps the keys while one types, and gives them back.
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
  // Six at once, and the next six only when those have been given up.
  const turns = askedAt.slice(0, 13).map((time) => Math.round((time - Math.min(...askedAt)) / 8));
  expect(turns.join('')).toBe('0000001111112');
  await page.getByTitle('Switch to Grid').click();
  await page.locator(posterCards).first().locator('.is-fallback').waitFor();
  letPostersAnswer();

  // Only the posters near the view hold a picture.
  const farPoster = page.locator(posterCards).nth(59);
  await page.locator(posterCards).last().scrollIntoViewIfNeeded();
  await farPoster.scrollIntoViewIfNeeded();
  await farPoster.locator('canvas').waitFor();
  await page.locator(posterCards).first().scrollIntoViewIfNeeded();
  await farPoster.locator('canvas').waitFor({ state: 'detached' });

  // A list that is left doesn't stay in memory for the sake of the card that had the focus.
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
