/*
 * Three end-to-end tests drive the app through `start`. They check which origins it contacts,
 * whether a failing screen stays contained, and whether a dead page comes back. Each test provokes
 * its own condition, by listening to requests, by patching a prototype inside the page or by
 * crashing the page's process, and then reads the result from the visible interface, the collected
 * errors or the log.
 */
import { createMouse } from './testing/hands';
import { expect, test } from './testing/journey';
import { createWalk } from './testing/walk';

test('a build without settings asks nobody but the provider', async ({ start }) => {
  const app = await start({ hasSettings: false });
  const { page } = app;
  const askedOrigins = new Set<string>();
  page.on('request', (request) => {
    const url = new URL(request.url());
    // A request to the app's proxy has its real target in the parameter `url`.
    const target = new URL(url.searchParams.get('url') ?? url);
    // `http` also matches `https:`. Schemes such as `file:` and `data:` contact no server, so they
    // stay out of the set.
    if (target.protocol.startsWith('http')) askedOrigins.add(target.origin);
  });

  await app.goto('#/providers');
  await page.getByRole('button', { name: 'Add with Xtream Codes' }).click();
  // `count()` doesn't wait, so the form must be visible first. Otherwise 0 could just mean that
  // nothing has been drawn yet.
  await page.getByLabel('Provider Name').waitFor();
  expect(await page.locator('.app-shell__provider-qr').count()).toBe(0);
  await app.press('Esc');
  // `addProvider` ends with a reload of the page. So `askedOrigins` also contains what the app requests at
  // its start.
  await app.addProvider('panel');

  for (const route of ['settings', 'search', 'history', 'favorites', 'live', 'series', 'movies']) {
    await app.goto(`#/${route}`);
  }
  await app.goto('#/movies/P/A/trailer/abcdefghijk');
  await page.getByText("This needs Qelvo's web service, which isn't set up.").waitFor();
  // The set must hold exactly one origin. An extra one fails, and so does an empty set, which
  // would mean that the listener saw nothing.
  expect([...askedOrigins]).toEqual([app.lab.baseUrl]);
});

test('a screen that throws leaves the sidebar usable', async ({ start }) => {
  const app = await start({ provider: 'playlist' });
  const { page } = app;
  // Makes the provider's details fail: they call `getTime` for the date on which the account expires.
  await page.evaluate(() => {
    // The hash is tested at each call, so `getTime` works again as soon as the route changes to
    // Downloads.
    Date.prototype.getTime = new Proxy(Date.prototype.getTime, {
      apply(getTime, date) {
        if (location.hash.includes('providers')) throw new Error('Broken on purpose.');
        return getTime.call(date);
      },
    });
  });
  await page.getByRole('button', { name: /Isles Community List/ }).click();
  await page.getByText('This page could not be loaded.').waitFor();
  await expect.poll(app.takeErrors).toEqual([expect.stringContaining('Broken on purpose.')]);

  await page.getByTitle('Downloads').click();
  await page.getByText('No downloads yet').waitFor();
});

test('a page whose process dies is loaded again, but not when it dies again at once', async ({ start }) => {
  const app = await start({ provider: 'panel', items: 300 });
  const walk = createWalk(app, createMouse(app));
  await walk.openPlaylist('Live TV', app.lab.catalogue.categories.live[0]?.name ?? '');
  const channels = await walk.readNames();
  await walk.open(0);
  await app.waitUntilPlaying();
  await app.crashPage();
  // The same names as before the crash show that the playlist itself is back, not just the start
  // page.
  await expect.poll(walk.readNames).toEqual(channels);
  await walk.open(1);
  await walk.watch();

  // Sends the crash directly, because `app.crashPage` would wait for a reload that must not happen
  // here. The command may never get an answer from the dying page, so it isn't awaited and its
  // rejection is swallowed.
  const session = await app.page.context().newCDPSession(app.page);
  session.send('Page.crash').catch(() => {});
  await expect.poll(app.readLog).toContain('isReloaded: false');
});
