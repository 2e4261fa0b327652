/*
 * Builds longer tasks from the single actions of `hands`, so the same test can run by mouse or by
 * keyboard. Rows count from 0 among the visible cards. The tasks wait for what the page shows
 * between their actions, since a list or dialog may appear late.
 */
import { expect } from 'vitest';
import type { App } from './app';
import { findCards, type Hands } from './hands';

const nameSelector = '.app-shell__playlist-title, .app-shell__live-name, .app-shell__vod-name';

/** Functions for many tests: they read what the lists show, or do a task that takes several steps. */
export function createWalk(app: App, hands: Hands) {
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

  /** Tries again until the card opens, because for a moment after an edit cards can't be opened. */
  async function open(row: number) {
    const before = await readHash();
    // Either sign is enough: another hash, or a player on the page.
    const isOpen = async () => (await readHash()) !== before || (await findPlayer().count()) > 0;
    // Looks before each new try, so a card that opened late isn't followed by a second press on
    // whatever is there now.
    await expect
      .poll(async () => (await isOpen()) || hands.activate(row).then(isOpen), { interval: 500 })
      .toBe(true);
  }

  return {
    readNames,
    waitForNoDialog,
    showPlaylists,
    open,
    // Ignores later cards: with two names given, only rows 0 and 1 are compared.
    expectFirst: (names: readonly unknown[]) =>
      expect.poll(async () => (await readNames()).slice(0, names.length)).toEqual(names),
    readLockedNames: () => findCards(app).filter({ hasText: '🔒' }).locator(nameSelector).allTextContents(),

    async openPlaylist(title: string, name: string) {
      await showPlaylists(title);
      // Without this wait, `indexOf` could give -1, which `nth` takes as the last card.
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
      // A message left from an earlier move would end the next wait too soon.
      await saved.waitFor({ state: 'detached' });
      // The wait starts together with the move, so a message that shows only briefly isn't missed.
      await Promise.all([saved.waitFor(), hands.move(from, to)]);
    },

    async nameNewPlaylist(name: string) {
      // The keys go to whatever has the focus, so the field must have it first.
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
