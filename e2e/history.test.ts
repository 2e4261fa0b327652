import { createKeyboard, createMouse } from './testing/hands';
import { expect, test } from './testing/journey';
import { findSectionCard, readSections } from './testing/sections';
import { createWalk } from './testing/walk';

const film = 'The Last Ferry to Brannoch';
const series = 'The Lamplighters';

test.for([
  ['mouse', createMouse, 'panel'],
  ['keys', createKeyboard, 'playlist'],
] as const)(
  'by %s: History leads back to all that was watched',
  async ([, createHands, provider], { start }) => {
    const app = await start({ provider });
    const { page } = app;
    const hands = createHands(app);
    const walk = createWalk(app, hands);
    const title = page.getByRole('heading', { level: 1 });
    const emptyNote = page.getByText('Played items will appear here');
    const readCount = () => page.locator('[data-sidebar-id="history"]').textContent();

    async function openItem(route: string, name?: string) {
      await walk.showPlaylists(route);
      const [playlist = ''] = await walk.readNames();
      await walk.openPlaylist(route, playlist);
      const names = await walk.readNames();
      await walk.open(name ? names.findIndex((other) => other.includes(name)) : 0);
      return { playlist, first: names[0] };
    }

    await openItem('Movies', film);
    await hands.choose('Start Watching');
    await app.waitUntilPlaying();
    await page.mouse.move(600, 400);
    await page.getByRole('slider', { name: 'Progress' }).click();
    await expect.poll(app.waitUntilPlaying).toBeGreaterThan(60);
    await walk.watch();
    await hands.back();

    await openItem('Series', series);
    for (const episode of ['Low Water', 'Chimney Weather']) {
      await hands.press(page.getByRole('article').getByRole('button', { name: episode }).first());
      await walk.watch();
    }
    await hands.back();
    const { playlist, first: channel = '' } = await openItem('Live TV');
    await walk.watch();

    if (provider === 'panel') {
      // The records of titles that the panel adds to a second category get other ids.
      app.lab.faults.set({ kind: 'shared' });
      await hands.visit('IPTV Providers');
      await page.locator('.app-shell__provider-row').first().click();
      await hands.choose('Update');
      await page.getByText('Import complete.').waitFor();
      await app.press('Esc');
    }

    await hands.visit('History');
    await expect
      .poll(() => readSections(app))
      .toEqual({
        Playlists: [playlist, expect.any(String), expect.any(String)],
        Series: [series],
        Movies: [expect.stringContaining(film)],
        'Live TV': [channel],
      });

    async function visitCard(section: string, whileThere: () => Promise<unknown>) {
      await hands.press(findSectionCard(app, section));
      await whileThere();
      await title.filter({ hasText: 'History' }).waitFor();
    }
    await visitCard('Movies', async () => {
      await hands.choose('Continue Watching');
      expect(await app.waitUntilPlaying()).toBeGreaterThan(55);
      await walk.watch();
      await hands.back();
    });
    await visitCard('Series', async () => {
      await page.getByRole('article', { name: series }).waitFor();
      await hands.back();
    });
    await visitCard('Live TV', walk.watch);
    await visitCard('Playlists', async () => {
      await walk.expectFirst([channel]);
      await hands.back();
    });

    // What has been deleted leads to the list in which it was, and there everything works.
    await walk.openPlaylist('Live TV', playlist);
    await walk.chooseFor(0, 'Delete', 'Delete');
    await walk.waitForNoDialog();
    await hands.visit('History');
    await hands.press(findSectionCard(app, 'Live TV'));
    if (provider === 'panel') {
      // The channel is still in the panel's second category, and plays there.
      await walk.watch();
      await title.filter({ hasText: 'History' }).waitFor();
    } else {
      await page.getByText('Playback is not available for this item.').first().waitFor();
      await walk.open(0);
      await walk.watch();
      expect(await title.textContent()).toBe(playlist);
      await hands.back();
    }
    await walk.showPlaylists('Live TV');
    const [, other = ''] = await walk.readNames();
    await walk.chooseFor(0, 'Delete', 'Delete');
    await walk.waitForNoDialog();
    await hands.visit('History');
    await hands.press(findSectionCard(app, 'Playlists'));
    await walk.expectFirst([other]);
    await hands.search(other);
    await expect.poll(walk.readNames).toEqual([other]);

    await hands.visit('History');
    await hands.choose('Clear history');
    await page.getByText('This will clear all history entries.').waitFor();
    await app.press('Esc');
    await expect.poll(app.focused).toBe('Clear history');
    expect(await readCount()).toMatch(/7/);
    await hands.choose('Clear history', 'Delete');
    await emptyNote.waitFor();
    await expect.poll(readCount).not.toMatch(/[1-9]/);
  },
);
