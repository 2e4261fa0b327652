/*
 * Tests the global settings and the backups on a Google Drive that the lab imitates. One test
 * carries providers and favourites from one app to a second one that shares the same lab, and
 * checks that the second keeps its own locks. The other goes through the settings by keys and lets
 * PINs, backups and a restore fail before they succeed. Both end by searching the app's log for
 * secrets.
 */
import { mkdirSync } from 'node:fs';
import path from 'node:path';
import { startLab } from '@qelvo/lab';
import { createBackup, listBackups, signIn, startRestore } from './testing/drive';
import { createMouse } from './testing/hands';
import { type App, expect, test } from './testing/journey';
import { turnLockOn } from './testing/parentalLock';
import { createWalk } from './testing/walk';

const findRow = ({ page }: App, id: string) => page.locator(`[data-settings-action-id="${id}"]`);
/**
 * Takes the last match, because a button in an open dialog can have the same name as one on the
 * page behind it.
 */
const findButton = ({ page }: App, name: string) => page.getByRole('button', { name, exact: true }).last();
const findProviders = ({ page }: App) => page.locator('.app-shell__provider-row');
const listEpisodes = ({ page }: App) => page.locator('.app-shell__episode-card').allTextContents();
/**
 * Tries repeatedly, since the focus moves only after the app has reacted to a key.
 */
const expectFocusOn = (app: App, text: string) => expect.poll(app.focused).toContain(text);

/** Waits until the keypad asks `question`, and types the PIN. */
async function typePin(app: App, question: string, pin: string) {
  await app.page.getByRole('dialog').getByText(question).waitFor();
  // Turns "1234" into the separate keys "1 2 3 4 Enter".
  await app.press(`${[...pin].join(' ')} Enter`);
}

/**
 * A different second PIN can be given to test the mismatch. By default both entries are the same.
 */
async function setPin(app: App, pin: string, repeated = pin) {
  await typePin(app, 'Enter a new 4-digit PIN.', pin);
  await typePin(app, 'Re-enter PIN to confirm.', repeated);
}

const waitForRestore = ({ page }: App) =>
  page.locator('.app-shell__drive-status', { hasText: 'Restore completed successfully' }).waitFor();

function expectNoSecretInLog(app: App) {
  // This entry has to be there. Otherwise an empty log would pass the check for secrets.
  expect(app.readLog()).toContain('[drive-sync-focus]');
  // The password "lighthouse" is also a part of the picture name "lighthouse-kids", which is no secret.
  const secret = new RegExp(`lab-secret|(?<!-)${app.lab.panel.password}(?!-)|"key":"\\d"`);
  expect(
    app
      .readLog()
      .split('\n')
      .filter((line) => secret.test(line)),
  ).toEqual([]);
}

test('providers and favourites come back on another computer, which keeps its locks', async ({ start }) => {
  const old = await start({ provider: 'playlist' });
  const { lab } = old;
  const hands = createMouse(old);
  const walk = createWalk(old, hands);
  // The order of the entries counts: it is also the expected order of the lists on the Favorites
  // page.
  const lists = {
    'Live TV': 'Live Favorites',
    Movies: 'Movie Favorites',
    Series: 'Series Favorites',
  } as const;
  const favorites = new Map<string, string[]>();
  // Holds one entry for each series, in the order of adding. That order equals the rows of the
  // restored list, which is how the two are compared at the end.
  const episodes: string[][] = [];

  /** Adds these rows of the active provider's first category to the favourites. */
  async function addFavorites(title: keyof typeof lists, ...rows: number[]) {
    const type = ({ 'Live TV': 'live', Movies: 'movie', Series: 'serie' } as const)[title];
    await walk.openPlaylist(title, lab.catalogue.categories[type][0]?.name ?? '');
    const names = await walk.readNames();
    for (const row of rows) {
      // A series is added from its own page, where its episodes can be read as well. They must
      // have loaded first, or an empty list would be remembered.
      if (type === 'serie') {
        await walk.open(row);
        await expect.poll(() => listEpisodes(old)).not.toEqual([]);
        episodes.push(await listEpisodes(old));
        await hands.choose('My List', lists[title]);
      } else await walk.chooseFor(row, 'Add to Favorites', lists[title]);
      await walk.waitForNoDialog();
      // Names are kept in the order of adding, not of the category: rows 3 and 1 give the fourth
      // name and then the second.
      favorites.set(lists[title], [...(favorites.get(lists[title]) ?? []), names[row] ?? '']);
    }
  }
  await addFavorites('Live TV', 4);
  await addFavorites('Series', 1);
  // From here on the panel is the active provider, and `addFavorites` works on the active one. The
  // live list therefore holds one channel from each provider.
  await old.addProvider('panel');
  await addFavorites('Live TV', 2);
  await addFavorites('Movies', 3, 1);
  await addFavorites('Series', 0);
  await signIn(old);
  await createBackup(old, 'First');

  const app = await start({ lab });
  const mouse = createMouse(app);
  const visit = createWalk(app, mouse);
  await signIn(app);
  // The identifier is needed to slow down only the download of this backup.
  const { id } = lab.driveFiles.find(({ name }) => name === 'First') ?? {};
  // The delay leaves time to cancel while the download is shown.
  lab.faults.set({ kind: 'slow', value: 5000, path: `/drive/v3/files/${id}`, times: 1 });
  await startRestore(app, 'First');
  await app.page.getByRole('dialog').getByText('Downloading').waitFor();
  await mouse.choose('Cancel');
  await expect.poll(() => findButton(app, 'Create Backup').isEnabled()).toBe(true);
  await mouse.visit('IPTV Providers');
  await app.page.locator('.app-shell__providers-launch-card').first().waitFor();
  // A restore that was cancelled must not have added any provider.
  expect(await findProviders(app).count()).toBe(0);

  // The same accounts get other ids on this computer.
  await app.addProvider('playlist');
  await app.addProvider('panel');
  const pin = '1234';
  await turnLockOn(app, pin);
  await visit.showPlaylists('Live TV');
  const [lockedName] = await visit.readNames();
  // This lock exists only on the second computer. After each restore it must be the one lock that
  // is found.
  await visit.chooseFor(0, 'Lock');
  await expect.poll(visit.readLockedNames).toEqual([lockedName]);

  // The backup "Second" is made from what "First" has restored.
  for (const backup of ['First', 'Second']) {
    // The provider answers with nothing during the restore, so the restored counts can't depend on
    // those answers. The fault ends before the update further down, which needs real ones.
    const endFault = lab.faults.set({ kind: 'empty', path: '/player_api.php' });
    await startRestore(app, backup);
    await typePin(app, 'Enter current PIN.', pin);
    await waitForRestore(app);
    endFault();
    await visit.showPlaylists('Live TV');
    const tile = app.page.getByTitle('Live TV', { exact: true }).locator('strong');
    await expect.poll(() => tile.textContent()).toBe(String(lab.categoryCounts.live));
    await mouse.visit('IPTV Providers');
    await expect.poll(() => findProviders(app).count()).toBe(2);
    const active = findProviders(app).filter({ hasText: /Active/ });
    // The panel was active when the backup was made, so it must be active after the restore too.
    expect(await active.allTextContents()).toEqual([expect.stringContaining('Northlight')]);
    await active.click();
    await mouse.choose('Update');
    await app.page.getByText('Import complete.').waitFor();
    // Favourites are compared only after an update and a restart, which shows that they stay tied
    // to the provider's items through both.
    await app.restart();

    await visit.showPlaylists('Live TV');
    expect(await visit.readLockedNames()).toEqual([lockedName]);
    await visit.showPlaylists('Favorites');
    await expect.poll(visit.readNames).toEqual(Object.values(lists));
    for (const [list, names] of favorites) {
      await visit.openPlaylist('Favorites', list);
      expect(await visit.readNames()).toEqual(names);
    }
    // The keypad appears while the backup is being created, so both steps must run at once.
    // Waiting for the backup first would leave the keypad unanswered.
    if (backup === 'First')
      await Promise.all([createBackup(app, 'Second'), typePin(app, 'Enter current PIN.', pin)]);
  }

  for (const [list, names] of favorites) {
    await visit.openPlaylist('Favorites', list);
    // Channels start from the list directly. Films and series open a page of their own first,
    // which takes one more step in and one more back.
    const hasDetailPage = list !== lists['Live TV'];
    for (const row of names.keys()) {
      await visit.open(row);
      if (list === lists.Series) await expect.poll(() => listEpisodes(app)).toEqual(episodes[row]);
      if (hasDetailPage) await mouse.choose('Start Watching');
      await visit.watch();
      if (hasDetailPage) await mouse.back();
    }
  }

  // An address joined with one slash too many would show up here. The lab has the requests of both
  // apps.
  expect(lab.requests.filter(({ url }) => url.includes('//'))).toEqual([]);
  expectNoSecretInLog(old);
  expectNoSecretInLog(app);
});

test('by keys: the PIN, the download folder, and backups that go wrong', async ({ start }) => {
  // The app changes the CORS headers of all servers except Google Drive and 127.0.0.1. The lab imitates Drive,
  // so it runs at another address: at 127.0.0.1 the exception for Drive wouldn't be tested.
  const app = await start({ provider: 'panel', lab: await startLab({ items: 2000, host: '127.0.0.2' }) });
  const { page, lab } = app;
  const dialog = page.getByRole('dialog');
  const walk = createWalk(app, createMouse(app));
  await page.getByTitle('Global Settings').click();
  await findRow(app, 'providers').waitFor();

  await app.press('Right Up Down Right');
  await expectFocusOn(app, 'Change');
  const folder = path.join(app.folder, 'Evening films');
  mkdirSync(folder);
  // The answer is given in advance, because Enter opens the system's folder dialog.
  app.answerDialog(folder);
  await app.press('Enter');
  await page.locator('code', { hasText: 'Evening films' }).waitFor();
  await app.press('Right Enter');
  // Without a PIN the folder opens at once. Near the end of this test, the same button asks for
  // the PIN.
  await expect.poll(app.listOpened).toEqual([folder]);
  await app.press('Right Enter');
  await page.locator('code', { hasText: 'Evening films' }).waitFor({ state: 'detached' });

  await app.press('Left Left Left Down Down Down Enter');
  // The second entry differs, so no PIN may be set and the row has to stay inactive.
  await setPin(app, '1234', '1235');
  await page.getByText('PINs do not match.').waitFor();
  await expectFocusOn(app, 'PIN (Inactive)');
  await app.press('Enter');
  await setPin(app, '1234');
  await expectFocusOn(app, 'PIN (Active)');
  await app.press('Enter');
  // Once a PIN is set, changing it takes the current one first.
  await typePin(app, 'Enter current PIN.', '1234');
  await setPin(app, '2468');
  await expectFocusOn(app, 'PIN (Active)');

  await app.press('Up Up Enter');
  await signIn(app);
  await expectFocusOn(app, 'Global Settings');
  const makeRoom = lab.faults.set({ kind: 'drive-full' });
  // Replaces the suggested name: select all, then A, space, b, c, and Backspace removes the c.
  // What remains is "A b".
  await app.press('Down Enter ControlOrMeta+A A Space b c Backspace Enter');
  await typePin(app, 'Enter current PIN.', '2468');
  await dialog.getByText('There is no room left on this Drive.').waitFor();
  makeRoom();
  // The form must survive the failure, so that the name needn't be typed again. The list then
  // shows a single backup, so the failed attempt has left none.
  await findButton(app, 'Create Backup').click();
  await typePin(app, 'Enter current PIN.', '2468');
  await expect.poll(() => listBackups(app)).toEqual(['A b']);
  await expectFocusOn(app, 'Create Backup');

  // The film is locked after the backup was made. The restore must not remove this lock.
  const category = lab.catalogue.categories.movie[0]?.name ?? '';
  await walk.openPlaylist('Movies', category);
  const [film] = await walk.readNames();
  await walk.open(0);
  await page
    .getByRole('button', { name: /^Download/ })
    .last()
    .click();
  await app.press('Esc');
  await walk.chooseFor(0, 'Lock');
  await expect.poll(walk.readLockedNames).toEqual([film]);

  const file = lab.driveFiles.find(({ name }) => name === 'A b') ?? { content: '' };
  const whole = file.content;
  // Changes the lab's own record, so the next download gets text that lacks its last 20 characters
  // and is no longer complete JSON.
  file.content = whole.slice(0, -20);
  await startRestore(app, 'A b');
  // This was the PIN before it was changed, and it must no longer be accepted.
  await typePin(app, 'Enter current PIN.', '1234');
  await page.getByText('Invalid PIN.').waitFor();
  await findButton(app, 'Restore Backup').click();
  await typePin(app, 'Enter current PIN.', '2468');
  await dialog.getByText('Invalid backup JSON payload.').waitFor();
  // Puts the full content back, so the same backup can now be restored.
  file.content = whole;
  await findButton(app, 'Restore Backup').click();
  await typePin(app, 'Enter current PIN.', '2468');
  await waitForRestore(app);
  await expectFocusOn(app, 'A b');

  await app.press('Right Enter');
  await dialog.getByText('A b').waitFor();
  await app.press('Enter');
  await page.getByText('No Google Drive backups found').waitFor();
  await expectFocusOn(app, 'Global Settings');
  await app.press('Esc');
  await expectFocusOn(app, 'Google Drive sync');

  await app.press('Up Right Right Enter');
  await typePin(app, 'Enter current PIN.', '2468');
  // The folder opened last is the default one again, as the chosen folder was reset above.
  await expect.poll(() => app.listOpened().at(-1)).toContain(app.downloadsFolder);
  await walk.openPlaylist('Movies', category);
  // The backup is older than this lock and doesn't contain it, so a restore that replaced all
  // locks would have lost it.
  expect(await walk.readLockedNames()).toEqual([film]);

  await app.goto('#/settings');
  await findRow(app, 'parental-pin').focus();
  await app.press('Right Enter');
  // Turning the PIN off needs the PIN as well. The button then offers to enable it, which shows
  // that it is off.
  await typePin(app, 'Enter current PIN.', '2468');
  await expectFocusOn(app, 'Enable PIN');
  expectNoSecretInLog(app);
});
