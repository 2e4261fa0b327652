/*
 * Checks the parental lock from both sides: that locked titles stay closed on many ways to them,
 * and that a lock neither spreads to its neighbours nor outlives its removal. The first test
 * prepares downloads, a recording, a favourite and history entries, locks things afterwards, and
 * then passes one way after another to `expectStopped`. The second test serves its own changeable
 * list, to see what becomes of locks when playlists are deleted, renamed or dropped. The third has
 * one film in two playlists. The steps build on each other, so their order matters, and the
 * restarts show that the locks were saved.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { Locator } from 'playwright-core';
import { onTestFinished } from 'vitest';
import { importPlaylist } from '../scripts/tools/provider.mjs';
import { createMouse } from './testing/hands';
import { type App, expect, test } from './testing/journey';
import { turnLockOn } from './testing/parentalLock';
import { listTasks } from './testing/player';
import { createWalk } from './testing/walk';

const pin = '2468';

// The first category of films stays unlocked except for its first film, while the second category
// of films and the second of channels are locked as whole playlists. So both kinds of lock are
// tested: on a title and on the list that contains it.
test('whoever lacks the PIN finds no way to what is locked', async ({ start }) => {
  const app = await start({ provider: 'panel' });
  const hands = createMouse(app);
  const walk = createWalk(app, hands);
  const { live, movie } = app.lab.catalogue.categories;
  const [, lateChannels = ''] = live.map(({ name }) => name);
  const [freeFilms = '', lateFilms = ''] = movie.map(({ name }) => name);
  const find = (selector: string) => app.page.locator(selector);
  const readHash = () => app.page.evaluate(() => location.hash);
  const findDownload = (title: string, name: string | RegExp) =>
    find('.desktop-download-row').filter({ hasText: title }).getByRole('button', { name });

  async function openFilm(playlist: string, row: number) {
    await walk.openPlaylist('Movies', playlist);
    // The title is read before the film opens, because the names come from the rows of the list.
    const title = (await walk.readNames())[row] ?? '';
    await walk.open(row);
    return { title, page: await readHash() };
  }

  async function download(playlist: string, row: number) {
    const film = await openFilm(playlist, row);
    await hands.choose('Download');
    // The download must be complete before the test goes on, since later checks try to play the
    // file and to show its folder.
    await expect
      .poll(() => listTasks(app.page))
      .toContainEqual(expect.objectContaining({ title: film.title, status: 'completed' }));
    await hands.back();
    return film;
  }

  async function lock(row: number) {
    await walk.chooseFor(row, 'Lock');
    await walk.waitForNoDialog();
  }

  const keypad = () => find('.app-shell__parental-pin-modal');

  /**
   * Checks that the app asks for the PIN after `deed`, and that the locked title stays closed after Cancel.
   */
  async function expectStopped(way: string, deed: () => Promise<unknown>, goal?: Locator) {
    // By default, a player, a film's page or an embedded frame counts as reached. A way that leads
    // to something else, such as a list or a dialog, must pass its own `goal`, or a breach would
    // go unnoticed.
    const shown = goal ?? find('.app-playback, .app-shell__vod-detail, iframe');
    // Things that the app opened before this check don't count, so only a growing number is a
    // breach.
    const openedBefore = app.listOpened().length;
    const isReached = async () => (await shown.count()) > 0 || app.listOpened().length > openedBefore;
    await deed();
    // The wait ends at whichever comes first, the keypad or the goal. A breach therefore fails at
    // once on the next line, with the name of the way, and not after a timeout.
    await expect.poll(async () => (await keypad().count()) > 0 || isReached(), { message: way }).toBe(true);
    expect(await isReached(), way).toBe(false);
    await keypad().getByRole('button', { name: 'Cancel' }).click();
    await keypad().waitFor({ state: 'detached' });
    // The second look is needed because a title could also open when the keypad closes.
    expect(await isReached(), way).toBe(false);
    // For a moment after Cancel, the same screen refuses locked items without asking for the PIN. So the next
    // check begins on another screen.
    await app.goto('#/providers');
    await find('.app-shell__provider-row').waitFor();
  }

  // Returns a deed that `expectStopped` runs later. It shows the playlists of `screen` first, so
  // the address is entered from a screen that shows nothing locked.
  const gotoFrom = (screen: string, address: string) => async () => {
    await walk.showPlaylists(screen);
    await app.goto(address);
  };

  // `lateFilm` and `lateChannel` are downloaded, played or copied first. Their playlists are locked later.
  await turnLockOn(app, pin);
  // Row 0 of the second category and row 2 of the first are downloaded while neither is locked.
  // Only the former becomes locked later, through its playlist.
  const lateFilm = await download(lateFilms, 0);
  const freeFilm = await download(freeFilms, 2);
  const lockedFilm = await openFilm(freeFilms, 0);
  await hands.choose('Trailer');
  const trailer = await readHash();
  await find('.app-shell__trailer-back').click();
  await hands.choose('Start Watching');
  await walk.watch();
  await hands.back();
  // This locks the film of row 0 itself. Two lines below, `lock(1)` runs on the screen of
  // playlists, so there it locks the whole second category.
  await lock(0);
  await walk.showPlaylists('Movies');
  await lock(1);

  await walk.openPlaylist('Live TV', lateChannels);
  const lateList = await readHash();
  const [lateChannel = ''] = await walk.readNames();
  const lateChannelId = await find('.app-shell__live-row').first().getAttribute('data-id');
  await walk.chooseFor(0, 'Add to Favorites', 'Live Favorites');
  await walk.waitForNoDialog();
  // The channel is played twice: here from its own list, and below as the copy in the favourites.
  // The history checks later rely on both entries.
  await walk.open(0);
  await app.waitUntilPlaying();
  await app.page.mouse.move(700, 400, { steps: 2 });
  await hands.choose('Record');
  await walk.watch();
  await walk.openPlaylist('Favorites', 'Live Favorites');
  await walk.open(0);
  await walk.watch();
  await walk.showPlaylists('Live TV');
  await lock(1);
  await walk.showPlaylists('Favorites');
  await lock(2);
  // From here on, the locks hold only if the app has saved them.
  await app.restart();

  // The last part of the film's address is put behind another route: a page that ends in "/7"
  // gives "#/movie-detail/7". This address names no playlist.
  const directPage = `#/movie-detail/${lockedFilm.page.split('/').at(-1)}`;
  const channels = find('.app-shell__live-row');
  // A playlist shows none of the default goals, so its rows are the goal here.
  await expectStopped('address of a playlist', gotoFrom('Live TV', lateList), channels);
  await expectStopped('address of a channel', () => app.goto(`#/live-player/${lateChannelId}`));
  await expectStopped('address of a playback', gotoFrom('Movies', `${lockedFilm.page}/player`));
  await expectStopped('address of a trailer', gotoFrom('Movies', trailer));
  await expectStopped('Back', async () => {
    // A refused address is no step in the window's history. This one stays there, because it isn't answered.
    await app.goto(lockedFilm.page);
    // The keypad must be there before the test leaves, or the address might not have been refused
    // yet when the next one is entered.
    await keypad().waitFor();
    await app.goto('#/providers');
    await keypad().waitFor({ state: 'detached' });
    await app.page.goBack();
  });
  await expectStopped('History', async () => {
    await hands.visit('History');
    await app.page.getByRole('button', { name: lateChannel }).last().click();
  });
  await expectStopped('Search', async () => {
    await app.goto(`#/search/${encodeURIComponent(lateFilm.title)}`);
    await app.page.getByRole('button', { name: lateFilm.title }).first().click();
  });
  // This film has no lock of its own, and still its folder must not open without the PIN. The goal
  // is reached here if `listOpened` grows.
  await expectStopped('the folder of a free download', async () => {
    await hands.visit('Downloads');
    await findDownload(freeFilm.title, /^Show in/).click();
  });

  // Deleting a title and refreshing a playlist remove items from the library, but the locks must remain.
  await walk.openPlaylist('Movies', freeFilms);
  // Row 0 is the locked film. It leaves the library here, but its address must still ask for the
  // PIN.
  await walk.chooseFor(0, 'Delete', 'Delete');
  await walk.waitForNoDialog();
  await hands.visit('History');
  await expectStopped('the page of a deleted film', () => app.goto(directPage));

  await walk.openPlaylist('Movies', freeFilms);
  await hands.choose('Refresh List', 'Refresh');
  // The refresh brings the deleted film back, and its lock must be on it again, with no other
  // title locked.
  await expect.poll(walk.readLockedNames).toEqual([lockedFilm.title]);
  await app.restart();
  await expectStopped('a download after a refresh', async () => {
    await hands.visit('Downloads');
    await findDownload(lateFilm.title, 'Play').click();
  });
  await expectStopped('a recording after a refresh', async () => {
    await hands.visit('Downloads');
    await findDownload(lateChannel, 'Play').click();
  });
  // The favourite was copied before the playlist of its channel was locked, so the lock must reach
  // copies that already exist.
  await expectStopped('an older copy', async () => {
    await walk.openPlaylist('Favorites', 'Live Favorites');
    await hands.activate(0);
  });

  await walk.openPlaylist('Favorites', 'Live Favorites');
  await walk.chooseFor(0, 'Delete', 'Delete');
  await walk.waitForNoDialog();
  await expectStopped('the history entry of a deleted copy', async () => {
    await hands.visit('History');
    // `first` takes the other entry than the check of "History" above, which took the last one.
    await app.page.getByRole('button', { name: lateChannel }).first().click();
  });
  // The goal is the button that would confirm the deletion: the PIN must be asked for before the
  // app even offers it.
  await expectStopped(
    'deleting a locked list with all favourites',
    async () => {
      await hands.visit('Global Settings');
      await find('[data-settings-action-id="favorites-cleanup"]').click();
    },
    app.page.getByRole('dialog').getByRole('button', { name: /^Delete/ }),
  );

  // The counterpart to the checks above: with the right PIN, the locked download plays. Without
  // this step, an app that opens nothing at all would pass.
  await hands.visit('Downloads');
  await findDownload(lateFilm.title, 'Play').click();
  await hands.enterPin(pin);
  await walk.watch();
});

/**
 * Serves an M3U list with a series and the channels of `groups`. A test can change `groups` in the result, or
 * set `isSilent` so that the server no longer answers.
 */
async function serveList({ lab }: App, groups: Record<string, readonly string[]>) {
  const { url, username, password } = lab.panel;
  // The dot doesn't match a line break, so this finds the address of one episode, on a single line
  // of the lab's own list.
  const [episode] = /http.*\/series\/.*/.exec(await (await fetch(lab.m3uUrl)).text()) ?? [];
  const list = { groups, isSilent: false, url: '' };
  const server = createServer((_, response) => {
    // The response is left open without a byte, so the client waits instead of getting an error.
    if (list.isSilent) return;
    response.write(`#EXTM3U\n#EXTINF:-1 group-title="Shows",Dark S01E01\n${episode}\n`);
    // The groups are read anew for each request, so a changed `list.groups` shows up at the next
    // refresh.
    for (const [group, channels] of Object.entries(list.groups)) {
      for (const channel of channels) {
        // A channel is written as its name and its stream number with one space between them:
        // "Frozen 1001" becomes the name "Frozen" and an address that ends in "/1001.ts". A name
        // with a space in it would break this.
        const [name, stream] = channel.split(' ');
        response.write(`#EXTINF:-1 group-title="${group}",${name}\n`);
        response.write(`${url}/live/${username}/${password}/${stream}.ts\n`);
      }
    }
    response.end();
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(() => {
    server.close();
    // `close` alone waits for open requests, and those that came while `isSilent` was set never
    // end.
    server.closeAllConnections();
  });
  const address = server.address();
  // Port 0 lets the system choose a free port, so the address is known only after the server
  // listens.
  list.url = `http://127.0.0.1:${typeof address === 'object' && address?.port}/all.m3u`;
  return list;
}

test('a lock covers nothing beside it, shows where it was handed on, and ends there', async ({ start }) => {
  const app = await start();
  const hands = createMouse(app);
  const walk = createWalk(app, hands);
  // "Frozen" is the name of two different streams, while "Signal" is the same stream in two
  // groups. So a lock that went by the name alone, or that spread from "All" to its channels
  // elsewhere, would show up in "Kids".
  const list = await serveList(app, {
    Horror: ['Frozen 1001'],
    Kids: ['Frozen 1002', 'Signal 1003'],
    All: ['Signal 1003'],
    Late: ['Night 1004'],
    Gone: ['Dawn 1005'],
  });
  await importPlaylist(app, { url: list.url });
  await turnLockOn(app, pin);

  async function chooseFor(name: string, ...choices: string[]) {
    // The row may appear only after the list has loaded. Without this wait, `indexOf` could give
    // -1.
    await expect.poll(walk.readNames).toContain(name);
    await walk.chooseFor((await walk.readNames()).indexOf(name), ...choices);
  }
  async function lock(...names: string[]) {
    for (const name of names) {
      await chooseFor(name, 'Lock');
      await walk.waitForNoDialog();
    }
  }
  async function chooseWithPin(name: string, ...choices: string[]) {
    await chooseFor(name, ...choices);
    await hands.enterPin(pin);
    await walk.waitForNoDialog();
  }

  for (const name of ['Late', 'Gone']) {
    await walk.openPlaylist('Live TV', name);
    await walk.chooseFor(0, 'Add to Favorites', 'Live Favorites');
    await walk.waitForNoDialog();
  }
  await walk.openPlaylist('Live TV', 'All');
  await walk.openPlaylist('Live TV', 'Horror');
  await lock('Frozen');
  await walk.showPlaylists('Live TV');
  await lock('Late', 'All');
  await walk.openPlaylist('Series', 'Shows');
  await walk.open(0);
  await app.page.locator('.app-shell__episode').waitFor();
  await hands.back();
  await lock('Dark');

  // The favourites are copies of channels from "Late" and "Gone". From now on, the provider has "Later" in
  // place of "Late", and nothing in place of "Gone".
  const { Late = [], Gone: _, ...others } = list.groups;
  // "Later" gets the channels of "Late" under a new name, which is how the test imitates a
  // provider that renames a group.
  list.groups = { ...others, Later: Late };
  await walk.showPlaylists('Live TV');
  await chooseWithPin('All', 'Delete', 'Delete');
  await walk.openPlaylist('Live TV', 'Kids');
  await hands.choose('Refresh List', 'Refresh');
  await walk.showPlaylists('Live TV');
  // "All" was deleted, but the refresh brings it back with its lock. "Later" has taken over the
  // lock of "Late".
  await expect.poll(walk.readLockedNames).toEqual(['All', 'Later']);
  await chooseWithPin('Later', 'Unlock');
  await walk.openPlaylist('Live TV', 'Horror');
  expect(await walk.readLockedNames()).toEqual(['Frozen']);
  await walk.openPlaylist('Series', 'Shows');
  await chooseWithPin('Dark', 'Unlock');
  await walk.openPlaylist('Live TV', 'Kids');
  // "Signal" is also in "All", which is still locked, and "Frozen" is locked in "Horror". Neither
  // may lock anything here.
  expect(await walk.readLockedNames()).toEqual([]);

  await app.restart();
  await walk.openPlaylist('Series', 'Shows');
  await walk.open(0);
  // No PIN is entered after the restart, so the episode plays only if unlocking the series has
  // freed it too.
  await hands.press(app.page.locator('.app-shell__episode-card'));
  await walk.watch();
  // With a silent list server, the app must rely on what it has saved. The streams come from the
  // lab's server, so they still play.
  list.isSilent = true;
  await app.restart();
  for (const [screen, name] of [
    ['Live TV', 'Kids'],
    ['Favorites', 'Live Favorites'],
  ] as const) {
    // In the favourites, these rows are the copies from "Late" and "Gone". The lock of the former
    // has ended with "Later", and the latter never had one.
    for (const row of [0, 1]) {
      await walk.openPlaylist(screen, name);
      await walk.open(row);
      await walk.watch();
    }
  }
});

test('a film that its panel lists twice has one lock', async ({ start }) => {
  const app = await start({ provider: 'panel' });
  const hands = createMouse(app);
  const walk = createWalk(app, hands);
  const [first = '', second = ''] = app.lab.catalogue.categories.movie.map(({ name }) => name);
  await turnLockOn(app, pin);
  await walk.openPlaylist('Movies', first);
  const [film = ''] = await walk.readNames();
  await walk.chooseFor(0, 'Lock');
  await walk.waitForNoDialog();

  // From the next update on, the panel has the film in the second category as well. The lock was
  // set before that, when the test had seen it only in the first.
  app.lab.faults.set({ kind: 'shared' });
  await hands.visit('IPTV Providers');
  await app.page.locator('.app-shell__provider-row').first().click();
  await hands.choose('Update');
  await app.page.getByText('Import complete.').waitFor();
  await app.press('Esc');

  await app.goto(`#/search/${encodeURIComponent(film)}`);
  // Cancel is a button of the keypad, so this step works only if the film in the search results
  // asks for the PIN.
  await hands.choose(film, 'Cancel');
  await walk.openPlaylist('Movies', first);
  expect(await walk.readLockedNames()).toEqual([film]);
  await walk.openPlaylist('Movies', second);
  expect(await walk.readLockedNames()).toEqual([film]);
  // The lock was set in the first playlist and is removed in the second. Below, the first must
  // show no lock either.
  await walk.chooseFor((await walk.readNames()).indexOf(film), 'Unlock');
  await hands.enterPin(pin);
  await walk.waitForNoDialog();
  await walk.openPlaylist('Movies', first);
  expect(await walk.readLockedNames()).toEqual([]);
});
