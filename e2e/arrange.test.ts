import { createKeyboard, createMouse } from './testing/hands';
import { expect, test } from './testing/journey';
import { turnLockOn } from './testing/parentalLock';
import { createWalk } from './testing/walk';

const pin = '2468';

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
    const [sea = '', thrillers = '', third = '', fourth, fifth] = await walk.readNames();
    await walk.moveAndSave(0, 2);
    await walk.expectFirst([thrillers, third, sea, fourth]);

    // Locks a film while the app is still storing the opened playlist and loading the film's details.
    await walk.openPlaylist('Movies', sea);
    const [a, b, c, d, e, f] = await walk.readNames();
    await walk.chooseFor(1, 'Lock');
    await expect.poll(walk.readLockedNames).toEqual([b]);
    await walk.moveAndSave(0, 3);
    await walk.chooseFor(4, 'Delete', 'Delete');
    await walk.expectFirst([b, c, d, a, f]);
    expect(await walk.readNames()).not.toContain(e);

    // A move among search results changes only their order. `d` isn't a search result and keeps its place.
    await hands.search('The ');
    await walk.expectFirst([b, c, a]);
    await walk.moveAndSave(2, 1);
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

    // Moving an item in a sorted playlist turns sorting off, in all playlists.
    await walk.openPlaylist('Movies', third);
    const [first] = await walk.readNames();
    await hands.choose('Sort List', 'Sort Z-A');
    // A dialog ignores a second Enter that comes too soon, so OK is pressed until the order has changed.
    await expect
      .poll(async () => {
        const ok = app.page.getByRole('button', { name: 'OK', exact: true });
        if (await ok.count()) await hands.press(ok);
        return (await walk.readNames())[0];
      })
      .not.toBe(first);
    const [x, y, z] = await walk.readNames();
    await walk.moveAndSave(0, 2);

    await app.restart();
    await walk.openPlaylist('Movies', third);
    await walk.expectFirst([y, z, x]);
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
        await app.page.locator('.app-shell__vod-detail-btn--active').waitFor();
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
