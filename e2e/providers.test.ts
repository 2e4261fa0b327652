/*
 * Adds, updates, activates and deletes providers through the app's dialogs, with a lab server in
 * the provider's place. The tests compare the numbers on the sidebar's tiles with what the lab
 * offers, often after a reload or a restart, so that stored data and not only the page's memory is
 * checked. Faults are set before the request that they should spoil. Where one must not affect a
 * later step, it is limited to one use or cleared.
 */
import { writeFileSync } from 'node:fs';
import path from 'node:path';
import { importPlaylist, startProviderImport } from '../scripts/tools/provider.mjs';
import { createMouse } from './testing/hands';
import { type App, expect, test } from './testing/journey';
import { turnLockOn } from './testing/parentalLock';
import { createWalk } from './testing/walk';

/** Returns the numbers on the sidebar's tiles for channels, films and series. */
const readCounts = ({ page }: App) =>
  Promise.all(
    ['Live TV', 'Movies', 'Series'].map(async (title) =>
      Number(await page.getByTitle(title, { exact: true }).locator('strong').textContent()),
    ),
  );

test('a panel is added, and its counts are there after a failed update and a restart', async ({ start }) => {
  const app = await start();
  const { panel, categoryCounts } = app.lab;
  await app.page.getByRole('button', { name: 'IPTV Providers' }).click();
  await app.page.getByRole('button', { name: 'Add with Xtream Codes' }).click();
  const form = app.page.getByRole('dialog');
  await form.getByLabel('Provider Name').click();
  // The text goes to whichever field has the focus, so the order of the list is the order of the
  // fields. The last Down leads to the field for the address, which is typed after the loop.
  for (const text of ['Northlight', panel.username, 'wrong']) {
    await app.page.keyboard.type(text);
    await app.press('Down');
  }
  await app.page.keyboard.type(panel.url);
  // The password is wrong on purpose. The form has to stay open with its entries, since only the
  // password is replaced below.
  await app.press('Enter');
  await form.getByText('The provider did not accept this username and password.').waitFor();

  // Delays one login, so that the import is still running when the second key arrives.
  app.lab.faults.set({ kind: 'slow', value: 1000, action: 'login', times: 1 });
  await form.getByLabel('Password').fill(panel.password);
  // Enter starts the import. The key "x" is pressed during the import, and must not keep the form open.
  await app.press('Enter x');
  await app.page.getByText('Import complete.').waitFor();
  await form.waitFor({ state: 'detached' });

  // From here on the update fails. The counts that were imported before have to survive this.
  app.lab.faults.set({ kind: 'says' });
  await app.page.getByRole('button', { name: /Northlight.*127/ }).click();
  await app.page.getByRole('button', { name: 'Update', exact: true }).click();
  await app.page
    .getByRole('dialog')
    .getByText('The provider server returned an unexpected response.')
    .waitFor();

  await app.restart();
  // The tiles count categories, not channels or films, and come in the order live, movie, series.
  await expect
    .poll(() => readCounts(app))
    .toEqual([categoryCounts.live, categoryCounts.movie, categoryCounts.serie]);
});

test('an M3U file is added', async ({ start }) => {
  const app = await start();
  const file = path.join(app.folder, 'Harbour.m3u');
  // Each group has one channel. The first entry reads: group-title="News",Harbour News, with an
  // address that ends in /live/0.ts on the next line.
  const channels = ['News', 'Sport'].map(
    (group, index) =>
      `#EXTINF:-1 group-title="${group}",Harbour ${group}\n${app.lab.baseUrl}/live/${index}.ts`,
  );
  writeFileSync(file, ['#EXTM3U', ...channels].join('\n'));
  // The answer has to be ready before the button opens the system's file dialog, which the page's
  // locators can't reach.
  app.answerDialog(file);

  await app.goto('#/providers');
  await app.page.getByRole('button', { name: 'Add from M3U File' }).click();
  await app.page.getByRole('dialog').getByRole('button', { name: 'Add', exact: true }).click();
  await app.page.getByRole('button', { name: /Harbour\.m3u/ }).waitFor();
  // Two groups make two categories of channels. The file has no films or series.
  await expect.poll(() => readCounts(app)).toEqual([2, 0, 0]);
});

test('a provider is activated by keys, and deleted only with the PIN', async ({ start }) => {
  const app = await start();
  const { page } = app;
  // The address carries a password, so that the provider's row can be checked for hiding it.
  await importPlaylist(app, { url: `${app.lab.m3uUrl}?password=lamp`, name: 'Harbour' });
  // The provider added last is the active one, which leaves "Harbour" to be activated by keys.
  await app.addProvider('playlist');
  await turnLockOn(app, '1234');

  await page.getByRole('button', { name: /Harbour.*password=••••/ }).click();
  await app.press('Down');
  await expect.poll(app.focused).toBe('Activate');
  await app.press('Enter');
  // "Activate" is now disabled, so the focus moves to the button that closes the provider's details.
  await expect.poll(app.focused).toBe('Provider details');

  await app.press('Up Enter');
  await page.getByRole('dialog', { name: 'Delete Provider' }).getByRole('button', { name: 'Delete' }).click();
  await page.locator('.app-shell__parental-pin-modal').waitFor();
  // Confirming the dialog isn't enough: the provider must still be listed while the keypad waits
  // for the PIN.
  expect(await page.getByRole('button', { name: /Harbour/ }).count()).toBe(1);
  await app.press('1 2 3 4 Enter');
  await page.getByRole('button', { name: /Harbour/ }).waitFor({ state: 'detached' });
});

test('a panel and a list as many answer are added, and play after a restart', async ({ start }) => {
  const app = await start();
  const { lab, page } = app;
  const hands = createMouse(app);
  const walk = createWalk(app, hands);
  // The address ends with a slash and a hash sign, as a copied one may. The import has to accept
  // it in this form.
  const account = { ...lab.panel, url: `${lab.panel.url}/#` };
  // Takes the first playlist by the name that is shown, so it works for whichever provider is
  // active.
  async function watchFirstChannel() {
    await walk.showPlaylists('Live TV');
    const [playlist = ''] = await walk.readNames();
    await walk.openPlaylist('Live TV', playlist);
    await walk.open(0);
    await walk.watch();
  }

  // A refused account gets the same message as a wrong password. The dialog stays open and is used
  // again after the fault is cleared.
  lab.faults.set({ kind: 'refused', value: 'Banned' });
  await startProviderImport(app, account);
  const dialog = page.getByRole('dialog');
  await dialog.getByText('The provider did not accept this username and password.').waitFor();
  lab.faults.clear();
  // These faults hold together during one import. Two of them spoil only the answers about series,
  // and the import must still be completed with channels that play.
  lab.faults.set({ kind: 'one-by-one' });
  lab.faults.set({ kind: 'slow', value: 50, path: '/player_api.php' });
  lab.faults.set({ kind: 'shared' });
  lab.faults.set({ kind: 'empty', action: 'get_series_categories' });
  lab.faults.set({ kind: 'page', action: 'get_series' });
  await dialog.getByRole('button', { name: 'Add', exact: true }).click();
  await page.getByText('Import complete.').waitFor();
  // The reload discards what the page holds in memory, so the channel has to come from what was
  // stored.
  await page.reload();
  await watchFirstChannel();

  // The second provider is imported without the faults meant for the first.
  lab.faults.clear();
  await importPlaylist(app, { url: lab.m3uUrl });
  await app.restart();
  await watchFirstChannel();
});
