/*
 * Records live channels and checks the finished files with ffmpeg and ffprobe, not only the status
 * that the app reports. The channel must be playing before Record is pressed, and a recording gets
 * some time before it is ended. The file names and sizes come from the app's list of tasks.
 */
import { execFileSync } from 'node:child_process';
import { statSync } from 'node:fs';
import path from 'node:path';
import { type App, expect, test } from './testing/journey';
import { listTasks } from './testing/player';

async function press({ page }: App, name: string) {
  await page.mouse.move(700, 400, { steps: 2 });
  // The name must match exactly, as "Record" is otherwise also found in "Stop recording".
  await page.getByRole('button', { name, exact: true }).click();
}

async function openFirstChannel(app: App) {
  await app.goto('#/live');
  await app.page.locator('.app-shell__playlist-card').first().click();
  await app.page.locator('.app-shell__live-row').first().click();
  await app.waitUntilPlaying();
}

test('a channel is recorded until Stop, and until the player is closed', async ({ start }) => {
  const app = await start({ provider: 'panel' });
  await openFirstChannel(app);

  // Stop leaves the player open, so the second round records the same channel again and ends by
  // closing the player.
  for (const ending of ['Stop recording', 'Back to library']) {
    await press(app, 'Record');
    await app.waitUntilPlaying();
    await press(app, ending);
  }

  await expect
    .poll(() => listTasks(app.page))
    .toMatchObject([{ status: 'completed' }, { status: 'completed' }]);
  for (const { fileName, totalBytes } of await listTasks(app.page)) {
    const file = path.join(app.downloadsFolder, 'Qelvo', fileName ?? '');
    expect(statSync(file).size).toBe(totalBytes);
    // Decodes the whole picture track and throws the result away. An error in the file makes
    // ffmpeg fail, and `execFileSync` then throws.
    execFileSync('ffmpeg', ['-v', 'error', '-xerror', '-i', file, '-map', '0:v', '-f', 'null', '-']);
  }
});

test('a recording goes on after a lost connection, and after a jump of the clock', async ({ start }) => {
  const app = await start({ provider: 'playlist' });
  // Set before the channel is opened, so that it hits the first connection, and only that one.
  app.lab.faults.set({ kind: 'cut', value: 1_000_000, path: '/live/', times: 1 });
  await openFirstChannel(app);
  await press(app, 'Record');
  // The fault above cuts the first connection. In the second, the channel's time stamps jump by an hour.
  app.lab.faults.set({ kind: 'clock', value: 3600, path: '/live/', times: 1 });

  const readStatuses = async () => (await listTasks(app.page)).map(({ status }) => status);
  // The newest task comes first. The cut and the jump each end a file, so there are two complete
  // ones and a third in progress.
  await expect.poll(readStatuses).toEqual(['recording', 'completed', 'completed']);
  await app.waitUntilPlaying();
  await press(app, 'Stop recording');
  await expect.poll(readStatuses).toEqual(['completed', 'completed', 'completed']);
  for (const { fileName } of await listTasks(app.page)) {
    const file = path.join(app.downloadsFolder, 'Qelvo', fileName ?? '');
    const options = ['-v', 'error', '-show_entries', 'format=duration', '-of', 'csv=p=0', file];
    const seconds = Number(execFileSync('ffprobe', options, { encoding: 'utf8' }));
    expect(seconds).toBeGreaterThan(1);
    // A file that spanned the jump of 3600 seconds would report a duration far above this limit.
    expect(seconds).toBeLessThan(60);
  }
});
