import { readdirSync } from 'node:fs';
import { startProviderImport } from '../scripts/tools/provider.mjs';
import { type App, expect, test } from './testing/journey';

const playlistCards = '.app-shell__playlist-card';
const channelCards = '.app-shell__live-row';
const playButton = '[data-action-id="playback"]';
const secondEpisode = '.app-shell__episode:nth-child(2)';
const titleCards = '.app-shell__vod-row';

/** What a user does in these tests. `createMouse` does it by mouse, `createKeys` by keyboard. */
interface Hands {
  openScreen(title: string): Promise<void>;
  /** Opens the card in this row and returns its id. */
  openCard(cards: string, row: number): Promise<string | null>;
  pressButton(selector: string): Promise<void>;
  seekForward(): Promise<void>;
  closePlayer(): Promise<void>;
  goBack(): Promise<void>;
}

const cardAt = (app: App, cards: string, row: number) => app.page.locator(cards).nth(row);
const hasFocus = (app: App, selector: string) =>
  app.page.evaluate((wanted) => document.activeElement?.matches(wanted) === true, selector);
const progressBar = (app: App) => app.page.getByRole('slider', { name: 'Progress' });
const waitForPage = (app: App) => app.page.locator('.app-playback').waitFor({ state: 'detached' });

function createMouse(app: App): Hands {
  const showControls = () => app.page.mouse.move(700, 400, { steps: 2 });
  return {
    openScreen: (title) => app.page.locator('.desktop-sidebar').getByTitle(title).click(),
    async openCard(cards, row) {
      const id = await cardAt(app, cards, row).getAttribute('data-id');
      await cardAt(app, cards, row).click();
      return id;
    },
    pressButton: (selector) => app.page.locator(selector).first().click(),
    async seekForward() {
      await showControls();
      await progressBar(app).click();
    },
    async closePlayer() {
      await showControls();
      await app.page.getByRole('button', { name: 'Back to library' }).click();
      await waitForPage(app);
    },
    goBack: () => app.page.locator('.app-shell__desktop-back:visible').last().click(),
  };
}

function createKeys(app: App): Hands {
  async function pressUntilFocused(key: string, selector: string) {
    await app.page.locator(selector).first().waitFor({ state: 'attached' });
    for (let count = 0; count < 60; count++) {
      if (await hasFocus(app, selector)) return;
      await app.press(key);
    }
    throw new Error(`${key} does not lead to ${selector}; the focus is on "${await app.focused()}".`);
  }
  return {
    async openScreen(title) {
      await pressUntilFocused('Esc', '.desktop-sidebar button');
      await pressUntilFocused('Shift+Tab', '.desktop-sidebar [title="History"]');
      await pressUntilFocused('Tab', `.desktop-sidebar [title="${title}"]`);
      await app.press('Enter');
    },
    async openCard(cards, row) {
      const id = await cardAt(app, cards, row).getAttribute('data-id');
      // The Right key leads from the sidebar to the playlists. An opened playlist gets the focus by itself.
      if (cards === playlistCards) await pressUntilFocused('Right', cards);
      await expect.poll(() => hasFocus(app, cards)).toBe(true);
      await pressUntilFocused('Down', `[data-id="${id}"]`);
      await app.press('Enter');
      return id;
    },
    async pressButton(selector) {
      await app.page.locator(selector).first().waitFor();
      await pressUntilFocused('Up', playButton);
      if (selector.startsWith(secondEpisode)) await pressUntilFocused('Down', '.app-shell__episode-card');
      await pressUntilFocused('Right', selector);
      await app.press('Enter');
    },
    async seekForward() {
      await pressUntilFocused('Tab', '[role="slider"][aria-label="Progress"]');
      await app.press('Right Right Right Right');
    },
    async closePlayer() {
      await app.press('Esc');
      await waitForPage(app);
    },
    goBack: () => app.press('Esc'),
  };
}

/** Checks that this card has the focus, or gets it when Down is pressed once. */
async function expectBackAt(app: App, id: string | null) {
  const card = `[data-id="${id}"]`;
  await app.page.locator(card).waitFor();
  if (!(await hasFocus(app, card))) await app.press('Down');
  expect(await hasFocus(app, card)).toBe(true);
}

/** Plays, seeks forward and closes the player. The page's first button must then resume at that position. */
async function watchAndResume(app: App, hands: Hands, button: string, label: RegExp) {
  await hands.pressButton(button);
  await app.waitUntilPlaying();
  await hands.seekForward();
  await expect.poll(app.waitUntilPlaying).toBeGreaterThan(30);
  const leftAt = await app.waitUntilPlaying();
  await hands.closePlayer();

  await app.page.getByRole('button', { name: label }).waitFor();
  await hands.pressButton(playButton);
  expect(Math.abs((await app.waitUntilPlaying()) - leftAt)).toBeLessThan(15);
  await hands.closePlayer();
}

async function download(app: App, hands: Hands, button: string) {
  await hands.pressButton(button);
  await app.page.locator('.desktop-download-button--completed').waitFor();
}

async function watchChannelFilmAndEpisode(app: App, hands: Hands, row: number) {
  await hands.openScreen('Live TV');
  const playlistId = await hands.openCard(playlistCards, 1);
  const channelId = await hands.openCard(channelCards, row);
  await app.waitUntilPlaying();
  await hands.closePlayer();
  await expectBackAt(app, channelId);
  await hands.goBack();
  await expectBackAt(app, playlistId);

  await hands.openScreen('Movies');
  await hands.openCard(playlistCards, 0);
  const filmId = await hands.openCard(titleCards, row);
  await watchAndResume(app, hands, playButton, /^Continue Watching$/);
  await download(app, hands, '.desktop-download-button');
  await hands.goBack();
  await expectBackAt(app, filmId);

  await hands.openScreen('Series');
  await hands.openCard(playlistCards, 0);
  const seriesId = await hands.openCard(titleCards, row);
  await watchAndResume(
    app,
    hands,
    `${secondEpisode} .app-shell__episode-card`,
    /^Continue Watching S0?1.*E0?2$/,
  );
  await download(app, hands, `${secondEpisode} .desktop-download-button`);
  await hands.goBack();
  await expectBackAt(app, seriesId);
}

test.for(['panel', 'playlist'] as const)(
  'a channel, a film and an episode of a %s play, resume and download, by mouse and by keys',
  async (provider, { start }) => {
    const app = await start({ provider, items: 4000 });
    await watchChannelFilmAndEpisode(app, createMouse(app), 1);
    await watchChannelFilmAndEpisode(app, createKeys(app), 2);
    const files = readdirSync(app.downloadsFolder, { recursive: true });
    expect(files.filter((name) => /\.(mp4|mkv)$/.test(String(name)))).toHaveLength(4);
  },
);

test('odd names and logos keep to their places, and a title leads back to its place in the list', async ({
  start,
}) => {
  const app = await start({ size: '1024x700' });
  const { page } = app;
  const hands = createMouse(app);
  await app.addProvider('panel', 'Nordseeküstenleuchtturmbeleuchtungsanbietergesellschaft');
  await page.locator('.app-shell__provider-row').click();
  const details = page.locator('.app-shell__provider-panel');
  expect(await details.evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth)).toBe(0);
  // "Select all" selects the provider's details, but not the texts of buttons and of the sidebar.
  await app.press('ControlOrMeta+A');
  const selected = await page.evaluate(() => String(getSelection()));
  expect(selected).toContain(app.lab.panel.url);
  expect(selected).not.toMatch(/Update|Downloads/);
  await app.press('Esc');

  await hands.openScreen('Live TV');
  await hands.openCard(playlistCards, 1);
  const channel = (name: string) => page.locator(channelCards, { hasText: name }).locator('img');
  for (const name of ['Маяк Первый', 'Der Sender']) {
    expect((await channel(name).boundingBox())?.height).toBeLessThan(42);
  }
  await expect.poll(() => channel('Funkstille').count()).toBe(0);

  await page.getByTitle('TV Guide').click();
  const gridTops = [];
  for (const programme of ['Где гремит гроза', 'Deich und Düne']) {
    await page.locator('.tv-guide__programme', { hasText: programme }).hover();
    await page.locator('.tv-guide__title', { hasText: programme }).waitFor();
    gridTops.push((await page.locator('.tv-guide__grid').boundingBox())?.y);
  }
  expect(gridTops[1]).toBe(gridTops[0]);
  await page.getByRole('button', { name: 'Close' }).click();

  await hands.openScreen('Movies');
  await hands.openCard(playlistCards, 0);
  const title = page.locator(`[data-id="${await hands.openCard(titleCards, 12)}"]`);
  await page.locator(playButton).waitFor();
  await hands.goBack();
  expect((await title.boundingBox())?.y).toBeLessThan(700);
});

/** Opens the playlist with this name, and returns a function that counts its cards. */
async function countCardsOf(app: App, screen: string, name: string, cards: string) {
  await app.goto(screen);
  await app.page.locator(playlistCards).getByText(name, { exact: true }).click();
  await app.page.locator(cards).first().waitFor();
  return async () => {
    await app.page.locator(cards).last().scrollIntoViewIfNeeded();
    return app.page.locator(cards).count();
  };
}

test('a first import that was cut short leaves whole categories, and what is stored outlasts the provider', async ({
  start,
}) => {
  const app = await start({ items: 4000 });
  const { faults, catalogue, requests } = app.lab;
  faults.set({ kind: 'stall', action: 'get_vod_streams' });
  await startProviderImport(app, app.lab.panel);
  await expect.poll(() => requests.some(({ action }) => action === 'get_vod_streams')).toBe(true);
  await app.restart();
  faults.clear();

  const screens = [
    ['#/live', catalogue.categories.live, channelCards],
    ['#/movies', catalogue.categories.movie, titleCards],
    ['#/series', catalogue.categories.serie, titleCards],
  ] as const;
  for (const [screen, categories, cards] of screens) {
    for (const { name, size } of [...categories.slice(1, 2), ...categories.slice(-1)]) {
      await expect.poll(await countCardsOf(app, screen, name, cards)).toBe(size);
    }
  }

  faults.set({ kind: 'status', value: 503 });
  await app.restart();
  const [, stored, missing] = catalogue.categories.movie;
  await expect.poll(await countCardsOf(app, '#/movies', stored?.name ?? '', titleCards)).toBe(stored?.size);

  // A refresh that fails must not remove any items.
  const reason = 'The provider server returned an unexpected response.';
  await app.page.getByTitle('Refresh List').click();
  await app.page.getByRole('dialog').getByRole('button').first().click();
  await app.page.getByText(reason).waitFor();
  expect(await app.page.locator(titleCards).count()).toBe(stored?.size);

  await app.goto('#/movies');
  await app.page
    .locator(playlistCards)
    .getByText(missing?.name ?? '', { exact: true })
    .click();
  await app.page.getByRole('heading', { name: reason }).waitFor();
});
