import { createKeyboard, createMouse, findCards, type Hands } from './testing/hands';
import { type App, expect, test } from './testing/journey';
import { turnLockOn } from './testing/parentalLock';

const pin = '2468';
const nameSelector = '.app-shell__playlist-title, .app-shell__live-name, .app-shell__vod-name';

/** What is looked at on the way, and the deeds of several steps. */
function createWalk(app: App, hands: Hands) {
  const readNames = () => findCards(app).locator(nameSelector).allTextContents();
  const readHash = () => app.page.evaluate(() => location.hash);
  const waitForNoDialog = () => expect.poll(() => app.page.getByRole('dialog').count()).toBe(0);
  const findPlayer = () => app.page.locator('.app-playback');
  const waitForItems = () => app.page.locator('.app-shell__browse-item').first().waitFor();

  async function showPlaylists(title: string) {
    await hands.visit(title);
    await app.page.getByRole('heading', { level: 1, name: title, exact: true }).waitFor();
    await app.page.locator('.app-shell__playlist-card').first().waitFor();
  }

  /** For a moment after an edit, cards open nothing. */
  async function open(row: number) {
    const before = await readHash();
    const isOpen = async () => (await readHash()) !== before || (await findPlayer().count()) > 0;
    await expect
      .poll(async () => (await isOpen()) || hands.activate(row).then(isOpen), { interval: 500 })
      .toBe(true);
  }

  return {
    readNames,
    waitForNoDialog,
    showPlaylists,
    open,
    expectFirst: (names: readonly unknown[]) =>
      expect.poll(async () => (await readNames()).slice(0, names.length)).toEqual(names),
    readLockedNames: () => findCards(app).filter({ hasText: '🔒' }).locator(nameSelector).allTextContents(),

    async openPlaylist(title: string, name: string) {
      await showPlaylists(title);
      await expect.poll(readNames).toContain(name);
      await open((await readNames()).indexOf(name));
      await waitForItems();
    },

    async chooseFor(row: number, ...names: string[]) {
      await hands.openMenu(row);
      await hands.choose(...names);
    },

    async select(...rows: number[]) {
      await hands.choose('Multi Edit');
      for (const row of rows) await hands.activate(row);
    },

    async moveAndSave(from: number, to: number) {
      const saved = app.page.getByText('Order saved');
      await saved.waitFor({ state: 'detached' });
      await Promise.all([saved.waitFor(), hands.move(from, to)]);
    },

    async nameNewPlaylist(name: string) {
      await app.page.getByLabel('Playlist name').and(app.page.locator(':focus')).waitFor();
      await app.page.keyboard.type(name);
      await hands.choose('Create');
      await waitForNoDialog();
    },

    async watch() {
      await app.waitUntilPlaying();
      await app.press('Esc');
      await findPlayer().waitFor({ state: 'detached' });
    },
  };
}

for (const [way, createHands] of [
  ['mouse', createMouse],
  ['keyboard', createKeyboard],
] as const) {
  test(`by ${way}: order, locks and deletions outlast a restart`, async ({ start }) => {
    const app = await start({ provider: 'panel' });
    const hands = createHands(app);
    const walk = createWalk(app, hands);
    await turnLockOn(app, pin);

    await walk.showPlaylists('Movies');
    const [sea = '', thrillers = '', third, fourth, fifth] = await walk.readNames();
    await walk.moveAndSave(0, 2);
    await walk.expectFirst([thrillers, third, sea, fourth]);

    // Locked while the playlist is still being stored, and the film database is being asked about the film.
    await walk.openPlaylist('Movies', sea);
    const [a, b, c, d, e, f] = await walk.readNames();
    await walk.chooseFor(1, 'Lock');
    await expect.poll(walk.readLockedNames).toEqual([b]);
    await walk.moveAndSave(0, 3);
    await walk.chooseFor(4, 'Delete', 'Delete');
    await walk.expectFirst([b, c, d, a, f]);
    expect(await walk.readNames()).not.toContain(e);

    // The matches take each other's places, and the film between them stays.
    await hands.search('The ');
    await walk.expectFirst([b, c, a]);
    await walk.moveAndSave(1, 2);
    await hands.search('');
    await walk.expectFirst([b, a, d, c, f]);

    await walk.showPlaylists('Favorites');
    expect(await walk.readNames()).not.toContain(thrillers);
    await walk.showPlaylists('Movies');
    await walk.chooseFor(0, 'Lock');
    await walk.waitForNoDialog();
    await walk.chooseFor(0, 'Copy to Favorites');
    await hands.enterPin(pin);
    await walk.waitForNoDialog();
    await walk.chooseFor(3, 'Delete', 'Delete');
    await walk.expectFirst([thrillers, third, sea, fifth]);

    await app.restart();
    await walk.showPlaylists('Favorites');
    await expect.poll(walk.readNames).toContain(thrillers);
    await walk.showPlaylists('Movies');
    await walk.expectFirst([thrillers, third, sea, fifth]);
    expect(await walk.readLockedNames()).toEqual([thrillers]);
    await walk.openPlaylist('Movies', sea);
    await walk.expectFirst([b, a, d, c, f]);
    expect(await walk.readLockedNames()).toEqual([b]);
    await walk.chooseFor(0, 'Unlock');
    await hands.enterPin(pin);
    await expect.poll(walk.readLockedNames).toEqual([]);
  });

  test(`by ${way}: favourites play after an update of their provider and a restart`, async ({ start }) => {
    const app = await start({ provider: 'panel' });
    const hands = createHands(app);
    const walk = createWalk(app, hands);
    const { categories } = app.lab.catalogue;
    const episodes = app.page.locator('.app-shell__episode-card');
    const copied = new Map<string, readonly unknown[]>();

    for (const [title, type] of [
      ['Live TV', 'live'],
      ['Movies', 'movie'],
      ['Series', 'serie'],
    ] as const) {
      const mine = `My ${title}`;
      await walk.showPlaylists(title);
      await hands.choose('Create Playlist');
      await walk.nameNewPlaylist(mine);
      await walk.openPlaylist(title, categories[type][0]?.name ?? '');
      const names = await walk.readNames();
      if (type === 'serie') {
        await walk.open(0);
        await episodes.first().waitFor();
        copied.set('episodes', await episodes.allTextContents());
        await hands.choose('My List', mine);
        await walk.waitForNoDialog();
        await hands.back();
      } else await walk.chooseFor(0, 'Add to Favorites', mine);
      await walk.waitForNoDialog();
      await walk.select(3, 2);
      await hands.choose('Add to Favorites', 'Add to favorites', mine);
      await walk.waitForNoDialog();
      copied.set(mine, [names[0], names[2], names[3]]);
    }

    await hands.choose('IPTV Providers');
    await app.page.locator('.app-shell__provider-row').first().click();
    await app.page.getByRole('button', { name: 'Update', exact: true }).click();
    await app.page.getByText('Import complete.').waitFor();
    await app.restart();

    async function openFirstOf(mine: string) {
      await walk.openPlaylist('Favorites', mine);
      expect(await walk.readNames()).toEqual(copied.get(mine));
      await walk.open(0);
    }
    const expectAllEpisodes = () =>
      expect
        .poll(() => app.page.locator('.app-shell__episode-card').allTextContents())
        .toEqual(copied.get('episodes'));

    await openFirstOf('My Live TV');
    await walk.watch();
    await openFirstOf('My Movies');
    await hands.choose('Start Watching');
    await walk.watch();
    await openFirstOf('My Series');
    await expectAllEpisodes();
    await hands.choose('Start Watching');
    await walk.watch();
    await walk.showPlaylists('Favorites');
    await walk.openPlaylist('Series', categories.serie[0]?.name ?? '');
    await walk.open(0);
    await expectAllEpisodes();
  });
}
