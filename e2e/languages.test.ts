import { type App, expect, test } from './testing/journey';

/** Returns the names of the translation files that the page has loaded, such as "locale-de". */
async function listFetchedCatalogues(app: App) {
  const session = await app.page.context().newCDPSession(app.page);
  const urls: string[] = [];
  // The debugger names every script that the page has loaded so far.
  session.on('Debugger.scriptParsed', ({ url }) => urls.push(url));
  await session.send('Debugger.enable');
  await session.detach();
  return urls.flatMap((url) => /\/(locale-[a-z_]+)-/.exec(url)?.[1] ?? []);
}

test('the app speaks the language of the system, and fetches no other', async ({ start }) => {
  const app = await start({ provider: 'playlist', items: 100 });

  await app.restart({ LANGUAGE: 'de_AT' });
  await app.page.getByTitle('Favoriten', { exact: true }).click();
  await app.page.getByText('Filmfavoriten').waitFor();
  expect(await listFetchedCatalogues(app)).toEqual(['locale-de']);

  await app.restart({ LANGUAGE: 'zh_TW' });
  await app.page.getByTitle('我的最愛').waitFor();
  const root = app.page.locator('html');
  expect([await root.getAttribute('lang'), await root.getAttribute('dir')]).toEqual(['zh-Hant', 'ltr']);
});
