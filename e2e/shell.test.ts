import { expect, test } from './testing/journey';

test('a build without settings asks nobody but the provider', async ({ start }) => {
  const app = await start({ hasSettings: false });
  const { page } = app;
  const askedOrigins = new Set<string>();
  page.on('request', (request) => {
    const url = new URL(request.url());
    // A request to the app's proxy has its real target in the parameter `url`.
    const target = new URL(url.searchParams.get('url') ?? url);
    if (target.protocol.startsWith('http')) askedOrigins.add(target.origin);
  });

  await app.goto('#/providers');
  await page.getByRole('button', { name: 'Add with Xtream Codes' }).click();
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
  expect([...askedOrigins]).toEqual([app.lab.baseUrl]);
});

test('a screen that throws leaves the sidebar usable', async ({ start }) => {
  const app = await start({ provider: 'playlist' });
  const { page } = app;
  // Makes the provider's details fail: they call `getTime` for the date on which the account expires.
  await page.evaluate(() => {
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
