import { readdirSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { vi } from 'vitest';
import { startProviderImport } from '../scripts/tools/provider.mjs';
import { createBackup, signIn, startRestore } from './testing/drive';
import { createMouse } from './testing/hands';
import { type App, expect, test } from './testing/journey';
import { createWalk } from './testing/walk';

const holdPath = '/api/hold';
const holdTimeoutMs = 30_000;

/** Runs `deed`, and kills the app between the first two records that `deed` writes to this store. */
async function killInTheWrite(app: App, storeName: string, deed: () => Promise<void>) {
  const { lab } = app;
  lab.requests.length = 0;
  lab.faults.set({ kind: 'silent', path: holdPath, times: 1 });
  await app.page.evaluate(
    ({ storeName, holdUrl }) => {
      let written = 0;
      IDBObjectStore.prototype.put = new Proxy(IDBObjectStore.prototype.put, {
        apply(put, store: IDBObjectStore, values) {
          if (store.name === storeName && ++written === 2) {
            // The test server never answers this request, so the page stands still here.
            const request = new XMLHttpRequest();
            request.open('GET', holdUrl, false);
            request.send();
          }
          return Reflect.apply(put, store, values);
        },
      });
    },
    { storeName, holdUrl: lab.baseUrl + holdPath },
  );

  const held = vi.waitUntil(() => lab.requests.some(({ url }) => url === holdPath), holdTimeoutMs);
  // `deed` may never end, because its last click waits for the page, which stands still.
  await Promise.race([held, deed().then(() => held)]);
  await app.killAndRestart();
}

test('a kill in an edit, an import and a restore loses nothing', async ({ start }) => {
  const app = await start({ provider: 'panel', items: 300 });
  const { lab } = app;
  const mouse = createMouse(app);
  const walk = createWalk(app, mouse);
  const openChannels = () => walk.openPlaylist('Live TV', lab.catalogue.categories.live[0]?.name ?? '');

  await signIn(app);
  await createBackup(app, 'Before the edits');
  await openChannels();
  await walk.chooseFor(2, 'Add to Favorites', 'Live Favorites');
  await walk.waitForNoDialog();
  const favorite = (await walk.readNames())[2];
  await walk.moveAndSave(0, 3);
  const channels = await walk.readNames();

  /** The provider is down during this check, so that lost items can't be loaded again unnoticed. */
  async function expectNothingLost() {
    const mend = lab.faults.set({ kind: 'status', path: '/player_api.php' });
    await walk.openPlaylist('Favorites', 'Live Favorites');
    expect(await walk.readNames()).toEqual([favorite]);
    await openChannels();
    expect(await walk.readNames()).toEqual(channels);
    mend();
  }

  await killInTheWrite(app, 'assets', () => mouse.move(1, 5));
  await expectNothingLost();

  await killInTheWrite(app, 'assets', () => startProviderImport(app, { ...lab.panel, name: 'Second' }));
  await expectNothingLost();

  await killInTheWrite(app, 'playlists', () => startRestore(app, 'Before the edits'));
  await expectNothingLost();

  // The import of "Second" was cut short, so its items load only when their playlist is opened.
  await mouse.visit('IPTV Providers');
  await app.page.locator('.app-shell__provider-row', { hasText: 'Second' }).click();
  await mouse.choose('Activate');
  await app.page.locator('.app-shell__toast', { hasText: 'Active' }).waitFor();
  await app.press('Esc');
  await openChannels();
  expect((await walk.readNames()).toSorted()).toEqual(channels.toSorted());

  // The browser replaces a damaged library with an empty one, and the app must tell the user.
  const profile = path.join(app.folder, 'profile');
  const library = readdirSync(profile, { recursive: true, encoding: 'utf8' }).find((name) =>
    name.endsWith('.indexeddb.leveldb/CURRENT'),
  );
  writeFileSync(path.join(profile, library ?? ''), 'damaged');
  await app.killAndRestart();
  await app.page.locator('.app-shell__toast', { hasText: 'Your library could not be read.' }).waitFor();
});
