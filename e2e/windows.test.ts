import { execFile } from 'node:child_process';
import path from 'node:path';
import { promisify } from 'node:util';
import { type App, expect, test } from './testing/journey';

const run = promisify(execFile);

/**
 * Presses keys and the mouse on the display. These keys go to the window with the focus, but Playwright's keys
 * always go to the page.
 */
const xdotool = (app: App, command: string) =>
  run('xdotool', command.split(' '), { env: { ...process.env, DISPLAY: app.display } });

/** Presses a key until it has worked, because the focus may still be on its way to the right window. */
const pressUntil = (app: App, key: string, hasWorked: () => Promise<boolean>) =>
  expect
    .poll(async () => (await hasWorked()) || xdotool(app, `key ${key}`).then(() => false), { interval: 2000 })
    .toBe(true);

async function doubleClickTitleBar(app: App) {
  const [x, y] = await app.page.evaluate(() => [screenX, screenY] as const);
  await xdotool(app, `mousemove ${x + 300} ${y - 8} click --repeat 2 --delay 50 1`);
}

/** Returns the width of the film. All around it is grey (the display) or black (the window). */
async function measureFilm(app: App) {
  const file = path.join(app.folder, 'display.png');
  await app.picture(file);
  const row = '-crop 100%x1+0+300 +repage -fill black -opaque #808080';
  const count = '-colorspace gray -threshold 0 -format %[fx:mean*w] info:';
  const { stdout } = await run('convert', [file, ...`${row} ${count}`.split(' ')]);
  return Number(stdout);
}

test("the player's two windows act as one", async ({ start }) => {
  const app = await start({ provider: 'panel', size: '1600x1000', hasFrames: true });
  const { page } = app;
  /** Waits until the film is about as wide as the window should be. */
  const waitForWidth = (width: number) =>
    expect
      .poll(() => measureFilm(app).then((measured) => Math.abs(measured - width)), { interval: 300 })
      .toBeLessThan(20);
  await app.goto('#/movies');
  await page.locator('.app-shell__playlist-card').first().click();
  await page.locator('.app-shell__vod-row').first().click();
  await page.getByRole('button', { name: 'Start Watching' }).click();
  await app.waitUntilPlaying();
  await waitForWidth(1440);
  await doubleClickTitleBar(app);
  await waitForWidth(1600);
  await doubleClickTitleBar(app);
  await waitForWidth(1440);

  const isFullScreen = () => page.evaluate(() => innerHeight === screen.height);
  // This gives the focus to the window with the video.
  await xdotool(app, 'key alt+Tab');
  await pressUntil(app, 'F11', isFullScreen);
  await waitForWidth(1600);
  await pressUntil(app, 'Escape', async () => !(await isFullScreen()));
  await waitForWidth(1440);

  await app.startAgain();
  await pressUntil(app, 'Escape', async () => (await page.locator('.app-playback').count()) === 0);
});
