import { readdirSync } from 'node:fs';
import { type App, expect, test } from './testing/journey';

const film = 'The Last Ferry to Brannoch';
const series = 'The Lamplighters';

/** The largest allowed difference between the expected and the actual position of a playback. */
const toleranceSeconds = 20;

const button = (app: App, name: string | RegExp) =>
  app.page.getByRole('article').getByRole('button', { name, exact: true });

const episode = (app: App, name: string) => app.page.locator('.app-shell__episode-card', { hasText: name });

const countDownloads = (app: App) =>
  readdirSync(app.downloadsFolder, { recursive: true }).filter((name) => /\.(mp4|mkv)$/.test(`${name}`))
    .length;

async function readPosition(app: App) {
  return Number(await app.page.getByRole('slider', { name: 'Progress' }).getAttribute('aria-valuenow'));
}

async function expectToPlayAt(app: App, seconds: number) {
  expect(Math.abs((await app.waitUntilPlaying()) - seconds)).toBeLessThan(toleranceSeconds);
}

/**
 * Returns the season that is chosen afterwards. It may be the same as before, because a list that is still
 * opening can miss the arrow key.
 */
async function chooseNextSeason(app: App) {
  const openList = app.page.locator('select:open');
  await app.press('Enter');
  await openList.waitFor();
  await app.press('Down');
  await expect.poll(() => app.press('Enter').then(() => openList.count())).toBe(0);
  return app.page.getByLabel('Season').inputValue();
}

test('by mouse: a film and an episode of a panel play, resume and are downloaded', async ({ start }) => {
  const app = await start({ provider: 'panel' });
  const { page } = app;

  async function openTitle(route: string, title: string) {
    await page.getByTitle(route).click();
    await page.locator('.app-shell__playlist-card').first().click();
    await page.locator('.app-shell__vod-row', { hasText: title }).first().click();
  }
  async function leavePlayer() {
    await page.mouse.move(700, 400);
    await page.getByRole('button', { name: 'Back to library' }).click();
  }
  async function watchHalf() {
    await expectToPlayAt(app, 0);
    await page.mouse.move(600, 400);
    await page.getByRole('slider', { name: 'Progress' }).click();
    await expect.poll(() => readPosition(app)).toBeGreaterThan(60);
    const leftAt = await app.waitUntilPlaying();
    await leavePlayer();
    return leftAt;
  }

  await openTitle('Movies', film);
  await page.getByText('Ilse Marro').waitFor();
  expect(await page.locator('.app-shell__vod-detail-chip').allTextContents()).toEqual([
    '8.3',
    '2018',
    '1h 52m',
    'Drama, Mystery',
  ]);
  await page.locator('.app-shell__vod-detail-backdrop--ready').waitFor();
  // The screen behind the page doesn't load the film's large picture again in another size.
  const loaded = await page.evaluate(() => performance.getEntriesByType('resource').map(({ name }) => name));
  expect(loaded.filter((url) => url.endsWith('/scenes-ferry.svg'))).toEqual([
    expect.stringContaining('/w1280/'),
  ]);
  await button(app, 'TMDB').click();
  await expect.poll(app.listOpened).toEqual([expect.stringMatching(/\/movie\/1$/)]);
  await button(app, 'Trailer').click();
  await page.frameLocator('iframe').getByText('shows the trailer').waitFor();
  await page.locator('.app-shell__trailer-back').click();

  await button(app, 'Start Watching').click();
  const filmLeftAt = await watchHalf();
  await button(app, 'Continue Watching').click();
  await expectToPlayAt(app, filmLeftAt);
  await leavePlayer();
  await button(app, 'Download').click();
  await expect.poll(() => countDownloads(app)).toBe(1);

  await openTitle('Series', series);
  await episode(app, 'Chimney Weather').click();
  const episodeLeftAt = await watchHalf();
  await button(app, 'Continue Watching S1 E3').waitFor();
  await episode(app, 'Chimney Weather').click();
  await expectToPlayAt(app, episodeLeftAt);
  await leavePlayer();
  await episode(app, 'The Long Stair').click();
  await expectToPlayAt(app, 0);
  await leavePlayer();

  // Keys choose the season, because the drop-down list isn't part of the page and the mouse can't reach it.
  await expect.poll(() => app.press('Up').then(app.focused)).toBe('Season');
  await expect.poll(() => chooseNextSeason(app)).toBe('2');
  await page.getByText(/S2 · E1$/).waitFor();
  await button(app, 'Download').first().click();
  await expect.poll(() => countDownloads(app)).toBe(2);
  await button(app, 'Close').click();
  await page.locator('.app-shell__vod-row', { hasText: series }).first().waitFor();
});

test('by keys: a film and an episode of an M3U playlist play, resume and are downloaded', async ({
  start,
}) => {
  const app = await start({ provider: 'playlist' });
  const { page } = app;

  /** Presses a key until the name of the focused element matches the pattern. */
  const moveTo = (key: string, name: RegExp) =>
    expect.poll(() => app.press(key).then(app.focused), { interval: 1 }).toMatch(name);

  async function openTitle(route: RegExp, title: string) {
    await moveTo('Shift+Tab', route);
    await app.press('Enter');
    await page.locator('.app-shell__playlist-card').first().waitFor();
    await expect.poll(() => app.press('Right').then(() => page.locator('[data-id]:focus').count())).toBe(1);
    await app.press('Enter');
    await page.locator('.app-shell__vod-row').first().waitFor();
    await expect.poll(app.focused).toContain(title);
    await app.press('Enter');
    await page.getByRole('article', { name: title }).waitFor();
  }
  async function leavePlayer() {
    await app.press('Esc');
    await page.locator('.app-playback').waitFor({ state: 'detached' });
  }
  async function watchSome() {
    await expectToPlayAt(app, 0);
    await moveTo('Tab', /^Progress/);
    await expect.poll(() => app.press('Right').then(() => readPosition(app))).toBeGreaterThan(60);
    await expect.poll(app.waitUntilPlaying).toBeGreaterThan(60);
    const leftAt = await app.waitUntilPlaying();
    await leavePlayer();
    return leftAt;
  }

  await openTitle(/Movies/, film);
  await button(app, 'Trailer').waitFor();
  await expect.poll(app.focused).toBe('Start Watching');
  await app.press('Right Enter');
  await page.frameLocator('iframe').getByText('shows the trailer').waitFor();
  await app.press('Esc');
  await expect.poll(app.focused).toBe('Trailer');

  await app.press('Left Enter');
  const filmLeftAt = await watchSome();
  await expect.poll(app.focused).toBe('Continue Watching');
  await app.press('Enter');
  await expectToPlayAt(app, filmLeftAt);
  await leavePlayer();
  await moveTo('Right', /^Download$/);
  await app.press('Enter');
  await expect.poll(() => countDownloads(app)).toBe(1);
  await app.press('Esc');
  await expect.poll(app.focused).toContain(film);

  await openTitle(/Series/, series);
  await episode(app, 'Low Water').waitFor();
  await app.press('Down Down');
  await moveTo('Right', /Low Water/);
  await app.press('Enter');
  const episodeLeftAt = await watchSome();
  await expect.poll(app.focused).toContain('Low Water');
  await app.press('Right Enter');
  await expect.poll(() => countDownloads(app)).toBe(2);
  await app.press('Up Up');
  await expect.poll(app.focused).toBe('Continue Watching S1 E2');
  await app.press('Enter');
  await expectToPlayAt(app, episodeLeftAt);
});
