import { rmSync } from 'node:fs';
import { type App, expect, test } from './testing/journey';

/** Starts the same download as the Download button on a film's page. */
async function enqueueFilm(app: App) {
  const { panel, catalogue } = app.lab;
  const { id, title } = catalogue.title('movie', 0);
  const sourceUrl = `${panel.url}/movie/${panel.username}/${panel.password}/${id}.mp4`;
  await app.page.evaluate((request) => window.qelvoDesktop?.downloadsEnqueue(request), {
    referenceId: `film-${id}`,
    providerId: 'lab',
    mediaKind: 'movie',
    title,
    sourceUrl,
  } as const);
}

/** Opens the Downloads page, and returns the film's Play button once it is there. */
async function waitForFilm(app: App) {
  await app.page.getByTitle('Downloads').click();
  const play = app.page.locator('.desktop-download-row').getByRole('button', { name: 'Play' });
  await play.waitFor();
  return play;
}

test('a downloaded film plays, resumes where it was left, and says when its file is gone', async ({
  start,
}) => {
  const app = await start({ provider: 'playlist' });
  await enqueueFilm(app);
  const play = await waitForFilm(app);
  await play.click();
  await app.waitUntilPlaying();

  const progress = app.page.getByRole('slider', { name: 'Progress' });
  await app.page.mouse.move(700, 400);
  await progress.click();
  await expect.poll(async () => Number(await progress.getAttribute('aria-valuenow'))).toBeGreaterThan(60);
  const leftAt = await app.waitUntilPlaying();
  await app.page.mouse.move(700, 400);
  await app.page.getByRole('button', { name: 'Back to library' }).click();

  await play.click();
  expect(Math.abs((await app.waitUntilPlaying()) - leftAt)).toBeLessThan(20);

  // From now on, drawing the player's clock fails. The app must then close the player.
  await app.page.evaluate(() => {
    String.prototype.padStart = new Proxy(String.prototype.padStart, {
      apply(padStart, text, values) {
        if (!document.querySelector('.app-playback')) return Reflect.apply(padStart, text, values);
        throw new Error('Broken on purpose.');
      },
    });
  });
  await expect.poll(app.takeErrors).toEqual([expect.stringContaining('player')]);
  await play.waitFor();
  await app.restart();
  await app.goto('#/downloads');

  rmSync(app.downloadsFolder, { recursive: true });
  const row = app.page.locator('.desktop-download-row');
  await row.getByRole('button', { name: 'Play' }).click();
  await row.getByText('The downloaded file is missing.').waitFor();
  await app.page.locator('.app-playback').waitFor({ state: 'detached' });
});

test("a download waits until the guide's preview and the player have left the only connection", async ({
  start,
}) => {
  const app = await start({ provider: 'playlist' });
  app.lab.faults.set({ kind: 'connections' });
  await app.goto('#/live');
  await app.page.locator('.app-shell__playlist-card').first().click();
  await app.page.getByTitle('TV Guide').click();
  await expect.poll(() => app.lab.streams.open).toBe(1);
  await enqueueFilm(app);
  // From now on, the server counts a viewer for some seconds after they left.
  app.lab.faults.set({ kind: 'lingering', value: 4 });
  await app.press('Enter');
  await app.waitUntilPlaying();
  await app.page.mouse.move(700, 400);
  await app.page.getByRole('button', { name: 'Back to library' }).click();
  expect(app.lab.requests.filter(({ url }) => url.startsWith('/movie/'))).toEqual([]);
  await app.page.getByRole('button', { name: 'Close' }).click();
  await waitForFilm(app);
});

test('a channel takes the only connection from a download, which then goes on', async ({ start }) => {
  const app = await start({ provider: 'playlist' });
  app.lab.faults.set({ kind: 'connections' });
  app.lab.faults.set({ kind: 'lingering', value: 3 });
  const hasten = app.lab.faults.set({ kind: 'throttle', path: '/movie/' });
  await enqueueFilm(app);
  await expect.poll(() => app.lab.streams.open).toBe(1);
  hasten();
  await app.goto('#/live');
  await app.page.locator('.app-shell__playlist-card').first().click();
  await app.page.locator('.app-shell__live-row').first().click();
  await app.waitUntilPlaying();
  await app.press('Esc');
  await waitForFilm(app);
});
