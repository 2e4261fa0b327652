import { writeFileSync } from 'node:fs';
import path from 'node:path';
import { type App, expect, test } from './testing/journey';

/** The numbers on the sidebar's tiles for channels, films and series. */
const readCounts = ({ page }: App) =>
  Promise.all(
    ['Live TV', 'Movies', 'Series'].map(async (title) =>
      Number(await page.getByTitle(title, { exact: true }).locator('strong').textContent()),
    ),
  );

test('a panel is added, and its counts are there after a restart', async ({ start }) => {
  const app = await start();
  const { panel, categoryCounts } = app.lab;
  await app.page.getByRole('button', { name: 'IPTV Providers' }).click();
  await app.page.getByRole('button', { name: 'Add with Xtream Codes' }).click();
  const form = app.page.getByRole('dialog');
  await form.getByLabel('Provider Name').click();
  for (const text of ['Northlight', panel.username, panel.password]) {
    await app.page.keyboard.type(text);
    await app.press('Down');
  }
  await app.page.keyboard.type(panel.url);
  await app.press('Enter');
  await app.page.getByText('Import complete.').waitFor();
  await form.waitFor({ state: 'detached' });

  await app.restart();
  await expect
    .poll(() => readCounts(app))
    .toEqual([categoryCounts.live, categoryCounts.movie, categoryCounts.serie]);
});

test('an M3U file is added', async ({ start }) => {
  const app = await start();
  const file = path.join(app.folder, 'Harbour.m3u');
  const channels = ['News', 'Sport'].map(
    (group, index) =>
      `#EXTINF:-1 group-title="${group}",Harbour ${group}\n${app.lab.baseUrl}/live/${index}.ts`,
  );
  writeFileSync(file, ['#EXTM3U', ...channels].join('\n'));
  app.answerDialog(file);

  await app.goto('#/providers');
  await app.page.getByRole('button', { name: 'Add from M3U File' }).click();
  await app.page.getByRole('dialog').getByRole('button', { name: 'Add', exact: true }).click();
  await app.page.getByRole('button', { name: /Harbour\.m3u/ }).waitFor();
  await expect.poll(() => readCounts(app)).toEqual([2, 0, 0]);
});
