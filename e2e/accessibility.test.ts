import { answerSignInPage } from '@qelvo/lab';
import { findViolations } from './testing/accessibility';
import { createMouse } from './testing/hands';
import { expect, test } from './testing/journey';
import { createWalk } from './testing/walk';

test('axe-core finds nothing on any screen or kind of dialog', async ({ start }) => {
  const app = await start();
  const { page, lab } = app;
  const mouse = createMouse(app);
  const walk = createWalk(app, mouse);
  const { live, movie, serie } = lab.catalogue.categories;

  async function check(selector: string) {
    await page.locator(selector).first().waitFor();
    expect.soft(await findViolations(page), selector).toEqual([]);
  }
  async function checkAndClose(selector: string) {
    await check(selector);
    await app.press('Esc');
    await page.locator(selector).waitFor({ state: 'detached' });
  }
  const checkDialog = (title: string) => checkAndClose(`[role="dialog"]:has-text("${title}")`);
  async function pressControl(name: string) {
    await page.mouse.move(700, 300, { steps: 2 });
    await mouse.choose(name);
  }

  await mouse.visit('Live TV');
  await check('.app-shell__empty .tv-button');
  await mouse.visit('IPTV Providers');
  await mouse.choose('Add with Xtream Codes');
  await page.locator('.app-shell__provider-qr').waitFor();
  await checkDialog('Provider Name');
  await app.addProvider('panel');
  await check('.app-shell__provider-row');
  await page.locator('.app-shell__provider-row').click();
  await checkDialog('Expiration');

  await walk.showPlaylists('Live TV');
  await check('.app-shell__playlist-card');
  await mouse.openMenu(0);
  await checkDialog('Playlist Actions');
  await mouse.choose('Create Playlist');
  await checkDialog('Playlist name');
  await walk.openPlaylist('Live TV', live[0]?.name ?? '');
  await check('.app-shell__live-row .tv-progress');
  await page.getByTitle('TV Guide').click();
  await checkAndClose('.tv-guide__programme:focus');

  await walk.open(0);
  await app.waitUntilPlaying();
  await pressControl('EPG');
  await checkAndClose('.app-playback__epg-card');
  await pressControl('Categories');
  await checkAndClose('.app-playback__siblings-item:focus');
  await walk.watch();

  await walk.openPlaylist('Movies', movie[0]?.name ?? '');
  await check('.app-shell__vod-row');
  await mouse.choose('Switch to Grid', 'Multi Edit');
  await mouse.activate(1);
  await check('.app-shell__poster-card .is-on');
  await mouse.choose('Delete Selected');
  await checkDialog('Delete Selected Items?');

  await walk.openPlaylist('Series', serie[0]?.name ?? '');
  await walk.open(0);
  await check('.app-shell__episode-card');
  await walk.openPlaylist('Movies', movie[0]?.name ?? '');
  await walk.open(0);
  await page.locator('.desktop-download-button').click();
  await check('.desktop-download-button--completed');
  await mouse.choose('Trailer');
  await checkAndClose('.app-shell__trailer-frame');
  lab.faults.set({ kind: 'status', value: 503, path: '/youtube' });
  await mouse.choose('Trailer');
  await checkAndClose('.app-shell__trailer-overlay [role="alert"]');
  await mouse.choose('Start Watching');
  await app.waitUntilPlaying();
  await pressControl('Subtitles');
  await checkAndClose('.app-playback__quick-panel');
  await pressControl('Pause');
  await checkAndClose('.app-playback');

  await mouse.visit('Downloads');
  await check('.desktop-download-row');
  await mouse.visit('History');
  await check('.app-search--history .app-search__card');
  await page.locator('.desktop-sidebar__search input').fill('ferry');
  await check('.app-search--search .app-search__card');

  // The refresh below fails, and the page shows an error. This state of the page is checked too.
  await walk.openPlaylist('Live TV', live[0]?.name ?? '');
  lab.faults.set({ kind: 'status', value: 503, action: 'get_live_streams' });
  await mouse.choose('Refresh List');
  await page.getByRole('dialog').getByRole('button').first().click();
  await check('.app-shell__no-results-overlay:has-text("unexpected response")');

  await mouse.visit('Global Settings');
  await page.locator('[data-settings-action-id="download-folder"]').focus();
  await check('.app-shell__settings-detail');
  await page.getByRole('switch').click();
  await checkDialog('Enter a new 4-digit PIN.');
  await app.goto('#/settings/drive');
  await check('.app-shell__drive--compact');
  await mouse.choose('Sign in with Google');
  await expect.poll(() => app.listOpened().at(-1)).toContain('/sign-in/');
  await answerSignInPage(app.listOpened().at(-1) ?? '');
  await mouse.choose('Create Backup');
  await check('[role="dialog"] input');
  await mouse.choose('Create Backup');
  await check('.app-shell__drive-backup');
});
