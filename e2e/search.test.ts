/*
 * Takes the search through one long journey, once by mouse and once by keys, each with another
 * kind of provider. The steps build on each other: lists are refreshed, deleted and locked along
 * the way, and the names read early on are searched for later. Results are read only after the
 * search has finished, except at the end, where the provider is silent.
 */
import { createKeyboard, createMouse } from './testing/hands';
import { expect, test } from './testing/journey';
import { turnLockOn } from './testing/parentalLock';
import { findSectionCard, readSections } from './testing/sections';
import { createWalk } from './testing/walk';

const pin = '2468';

test.for([
  ['mouse', createMouse, 'playlist'],
  ['keys', createKeyboard, 'panel'],
] as const)(
  'by %s: Search finds, expands, opens and asks for the PIN',
  async ([, createHands, provider], { start }) => {
    const app = await start({ provider });
    const { page, lab } = app;
    const hands = createHands(app);
    const walk = createWalk(app, hands);
    // Matches nothing while the results are marked as busy, so an unfinished list isn't taken for
    // the answer.
    const finished = page.locator('.app-search__results[aria-busy="false"] > *');

    async function type(text: string) {
      await app.waitForShell();
      await app.press('Control+k');
      await app.page.locator('.desktop-sidebar__search input:focus').waitFor();
      // Clears the box first, as it may still hold the previous search.
      await app.press('Control+a Delete');
      await app.page.keyboard.type(text);
    }
    async function search(text: string) {
      await type(text);
      await finished.first().waitFor();
      return readSections(app);
    }

    await turnLockOn(app, pin);
    // The capitals end in Σ and the name in ς, so the comparison has to treat both forms of the
    // letter alike.
    expect((await search('ΘΌΛΟΣ'))['Live TV']).toContain('Θόλος TV');
    // The beginning of a name is enough, also in a script without spaces.
    expect((await search('北岸卫'))['Live TV']).toContain('北岸卫视');
    expect((await search('أفلام الب')).Playlists).toEqual(['أفلام البحر']);
    expect((await search('lamplighters')).Series).toContain('The Lamplighters');
    await search('no such name');
    await page.getByRole('status').getByText('"no such name"').waitFor();

    const found = await search('the');
    // The first name of the first section, which is where Enter in the box has to move the focus.
    const [firstHit] = Object.values(found).flat();
    await app.press('Enter');
    expect(await app.focused()).toBe(firstHit);
    await hands.press(page.locator('[data-focus-id="search-movie-more"]'));
    await page.getByRole('heading', { name: 'Movies (100)' }).waitFor();
    await hands.back();
    await expect.poll(() => readSections(app)).toEqual(found);
    // The focus goes to the first film after the return, not to the button that opened the full
    // list.
    await expect.poll(app.focused).toBe(found.Movies?.[0]);
    await app.press('Enter');
    await page.getByRole('article').waitFor();
    await hands.back();
    await expect.poll(() => readSections(app)).toEqual(found);
    expect(await app.focused()).toBe(found.Movies?.[0]);

    // "Refresh List" in `firstList` also removes the channels of `secondList` from the library. A search for
    // `channel` puts only this one back. After that, `secondList` must still show all its channels.
    await walk.showPlaylists('Live TV');
    const [firstList = '', secondList = ''] = await walk.readNames();
    await walk.openPlaylist('Live TV', secondList);
    // The first eight names stand for the whole list. The fourth of them is the one that is
    // searched for.
    const channels = (await walk.readNames()).slice(0, 8);
    const channel = channels[3] ?? '';
    await hands.back();
    await walk.openPlaylist('Live TV', firstList);
    const [lockedChannel = ''] = await walk.readNames();
    await hands.choose('Refresh List');
    await hands.press(page.getByRole('dialog').getByRole('button').first());
    await walk.waitForNoDialog();
    // The refresh goes on after its dialog has closed, and leaving earlier would test a
    // half-loaded list.
    await expect.poll(() => page.locator('.tv-spinner').count()).toBe(0);
    await hands.back();
    expect((await search(channel))['Live TV']).toContain(channel);
    await walk.openPlaylist('Live TV', secondList);
    await walk.expectFirst(channels);

    // The channels of a deleted playlist stay in the library, and can be played from the search.
    await hands.back();
    // Takes the third list, so that the first two stay for the locks below. Row 2 in `chooseFor`
    // is this same list.
    const [, , deletedList = ''] = await walk.readNames();
    await walk.openPlaylist('Live TV', deletedList);
    const [leftChannel = ''] = await walk.readNames();
    await hands.back();
    await walk.showPlaylists('Live TV');
    await walk.chooseFor(2, 'Delete', 'Delete');
    await walk.waitForNoDialog();
    await search(leftChannel);
    await hands.press(findSectionCard(app, 'Live TV'));
    await walk.watch();

    await walk.showPlaylists('Live TV');
    // Row 1 is `secondList`. Its channel is thus locked only through the playlist, while the other
    // channel gets a lock of its own.
    await walk.chooseFor(1, 'Lock');
    await walk.openPlaylist('Live TV', firstList);
    await walk.chooseFor(0, 'Lock');
    await expect.poll(walk.readLockedNames).toEqual([lockedChannel]);
    // The search must ask for the PIN in both cases, and again for the second channel although the
    // PIN was just entered.
    for (const name of [lockedChannel, channel]) {
      await search(name);
      await hands.press(findSectionCard(app, 'Live TV'));
      await hands.enterPin(pin);
      await walk.watch();
      await findSectionCard(app, 'Live TV').waitFor();
    }

    // Results from the library must appear while the provider doesn't answer.
    lab.faults.set({ kind: 'silent' });
    await app.restart();
    // Uses `type` and not `search`, which would wait for an end that doesn't come while the
    // provider is silent.
    await type(channel);
    await findSectionCard(app, 'Live TV').waitFor();
    // The spinner shows that the search was still going on when the library's result appeared.
    expect(await app.page.locator('.app-search__spinner').count()).toBe(1);
  },
);
