import { execFileSync } from 'node:child_process';
import { statSync } from 'node:fs';
import path from 'node:path';
import { type App, expect, test } from './testing/journey';
import { listTasks } from './testing/player';

async function press({ page }: App, name: string) {
  await page.mouse.move(700, 400, { steps: 2 });
  await page.getByRole('button', { name, exact: true }).click();
}

test('a channel is recorded until Stop, and until the player is closed', async ({ start }) => {
  const app = await start({ provider: 'panel' });
  await app.goto('#/live');
  await app.page.locator('.app-shell__playlist-card').first().click();
  await app.page.locator('.app-shell__live-row').first().click();
  await app.waitUntilPlaying();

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
    execFileSync('ffmpeg', ['-v', 'error', '-xerror', '-i', file, '-map', '0:v', '-f', 'null', '-']);
  }
});
