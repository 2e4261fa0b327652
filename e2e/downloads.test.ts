import { type App, expect, test } from './testing/journey';

/** Starts a download as a film's page does, and waits for its Play button on the Downloads page. */
async function downloadFilm(app: App) {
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
  await app.page.getByTitle('Downloads').click();
  const play = app.page.locator('.desktop-download-row').getByRole('button', { name: 'Play' });
  await play.waitFor();
  return play;
}

test('a downloaded film plays, and resumes where it was left', async ({ start }) => {
  const app = await start({ provider: 'playlist' });
  const play = await downloadFilm(app);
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
});
