/*
 * Drives the app's player from start to close: films, episodes, live channels, past programmes and
 * a recording, against a lab server whose faults can be switched on and off. A test opens a list,
 * starts something and then compares playback positions, focus, player events or the lab's
 * requests with what it expects. The helpers rely on the player's own state: controls are reached
 * by the place of the focus, and a subtitle is looked for in a picture of the window. Faults and
 * event recorders have to be in place before the action they concern.
 */
import { execFileSync } from 'node:child_process';
import path from 'node:path';
import type { NativePlayerEvent } from '@qelvo/bridge';
import { createMouse } from './testing/hands';
import { type App, expect, test } from './testing/journey';
import { turnLockOn } from './testing/parentalLock';
import { listTasks } from './testing/player';

const pin = '2468';

/**
 * With a title, this matches only a player that carries exactly this label. Waiting for it is how
 * the tests tell a new channel from the one that was playing before.
 */
const findPlayer = (app: App, title?: string) =>
  app.page.locator(title ? `.app-playback[aria-label="${title}"]` : '.app-playback');
const waitForBarePicture = (app: App) =>
  app.page.locator('.app-playback__desktop-back').waitFor({ state: 'hidden' });

async function openFirstList(app: App, screen: string) {
  await app.goto(screen);
  await app.page.locator('.app-shell__playlist-card').first().click();
  await app.page.locator('.app-shell__browse-item').first().waitFor();
}

/** Moves along the player's controls with the arrow keys, and presses the control with this name. */
async function pressControl(app: App, name: string) {
  // The button only has to be attached, since the controls may still be hidden at this point.
  const button = findPlayer(app).locator(`button[aria-label="${name}"]`);
  await button.waitFor({ state: 'attached' });
  // Shows the controls. While they are hidden, the key Right would open the list beside the picture.
  await app.press('Shift');
  // Gives the next arrow key, or null once the target has the focus. Only horizontal places are
  // compared: with the focus at x = 300 and the target at x = 500 it is Right, and from x = 600 it
  // is Left. If nothing has the focus, it is Left too.
  const step = () =>
    button.evaluate((target) => {
      const focused = document.activeElement ?? document.body;
      if (focused === target) return null;
      const isAhead =
        focused !== document.body && focused.getBoundingClientRect().x < target.getBoundingClientRect().x;
      return isAhead ? 'Right' : 'Left';
    });
  // One round reads the direction, presses that key and reads again, so a focus that overshoots
  // turns back in the next round. Enter must wait for null, or it would press a neighbouring
  // control.
  await expect.poll(async () => app.press((await step()) ?? '').then(step), { interval: 1 }).toBeNull();
  await app.press('Enter');
}

async function closePlayer(app: App) {
  await app.press('Esc');
  await findPlayer(app).waitFor({ state: 'detached' });
}

/** Returns a function that returns all events of the native player since `recordPlayerEvents` was called. */
async function recordPlayerEvents({ page }: App) {
  // The array stays in the page, where the listener keeps adding to it, and `jsonValue` copies its
  // present content on each call. A reload of the page would lose it. Every recorder starts empty,
  // so a second one hears only what comes after it.
  const events = await page.evaluateHandle(() => {
    const heard: NativePlayerEvent[] = [];
    window.qelvoDesktop?.onMpvEvent((event) => heard.push(event));
    return heard;
  });
  return () => events.jsonValue();
}

/**
 * Many events share a session, so the set counts how often playback was started, not how much was
 * heard.
 */
const countSessions = (events: readonly NativePlayerEvent[]) =>
  new Set(events.map(({ sessionId }) => sessionId)).size;

const readPosition = async ({ page }: App) =>
  Number(await page.locator('.app-playback__progress').getAttribute('aria-valuenow'));

/**
 * Returns whether white letters are near the window's lower edge at a moment when the film has a subtitle.
 */
async function isSubtitleInSight(app: App) {
  // The controls must be gone first, because their white text would be counted as a subtitle.
  await waitForBarePicture(app);
  // Waits for the second that starts 1 after a multiple of 5: position 11.4 gives 1.4, rounded
  // down to 1.
  await expect.poll(async () => Math.floor((await readPosition(app)) % 5)).toBe(1);
  const file = path.join(app.folder, 'window.png');
  await app.picture(file);
  // Keeps the middle 60% of the lowest fifth of the picture, turns what is brighter than 90% white
  // and the rest black, and prints the mean, which is the share of white pixels. In a crop of 768
  // by 160 pixels, the limit of 0.005 is passed from 615 white pixels on.
  const measure = '-gravity south -crop 60%x20%+0+0 -colorspace gray -threshold 90% -format %[fx:mean] info:';
  return Number(execFileSync('convert', [file, ...measure.split(' ')])) > 0.005;
}

test('a film: every soundtrack and subtitle by keys, and silence; a series: from episode to episode', async ({
  start,
}) => {
  const app = await start({ provider: 'panel' });
  const { page } = app;
  // Recording starts before the film does, so that its first report of tracks isn't missed.
  const readEvents = await recordPlayerEvents(app);
  // Looks only at the latest report of tracks. The result is undefined before any report and an
  // empty array when nothing of this kind is selected, so the two can't be confused.
  const readChosen = async (kind: string) =>
    (await readEvents())
      .findLast((event) => event.type === 'tracks')
      ?.tracks.filter((track) => track.kind === kind && track.selected)
      .map(({ id }) => id);

  await openFirstList(app, '#/movies');
  await page.locator('.app-shell__vod-row', { hasText: 'The Last Ferry to Brannoch' }).first().click();
  await page.getByRole('button', { name: 'Start Watching' }).click();
  await app.waitUntilPlaying();

  await pressControl(app, 'Audio');
  expect(await app.focused()).toBe('Close');
  await app.press('Down Down Enter');
  await expect.poll(() => readChosen('audio')).toEqual(['2']);
  await app.press('Up Enter');
  await expect.poll(() => readChosen('audio')).toEqual(['1']);
  // Esc closes only the list of soundtracks. The focus must return to the button that opened it,
  // because the next keys start from there.
  await app.press('Esc');
  expect(await app.focused()).toBe('Audio');

  // The button's name changes with its state, so "Unmute" under the focus proves that the sound is
  // now off.
  await app.press('Up Enter');
  expect(await app.focused()).toBe('Unmute');

  await pressControl(app, 'Subtitles');
  // Track 2 is one step further down here than in the list of soundtracks.
  await app.press('Down Down Down Enter');
  await expect.poll(() => readChosen('subtitle')).toEqual(['2']);
  await app.press('Up Enter');
  await expect.poll(() => readChosen('subtitle')).toEqual(['1']);
  await app.press('Esc');
  // Tries again, since the picture may lag behind the reported choice. Each attempt waits for a
  // new moment with a subtitle.
  await expect.poll(() => isSubtitleInSight(app)).toBe(true);
  await pressControl(app, 'Subtitles');
  // This path ends on the entry that selects no subtitle, hence the empty array below.
  await app.press('Down Up Enter Esc');
  await expect.poll(() => readChosen('subtitle')).toEqual([]);
  expect(await isSubtitleInSight(app)).toBe(false);
  await closePlayer(app);
  await page.getByRole('button', { name: 'Continue Watching' }).waitFor();

  await openFirstList(app, '#/series');
  await page.locator('.app-shell__vod-row', { hasText: 'The Lamplighters' }).first().click();
  await page.locator('.app-shell__episode-card').first().click();
  await app.waitUntilPlaying();
  await page.mouse.move(700, 400, { steps: 2 });
  // Playwright clicks the middle of the slider, which seeks to about half of the episode. The
  // check that follows waits until the position has really passed 60.
  await page.getByRole('slider', { name: 'Progress' }).click();
  await expect.poll(app.waitUntilPlaying).toBeGreaterThan(60);
  await app.press('Up');
  await pressControl(app, 'Categories');
  expect(await page.locator('.app-playback__siblings-item').count()).toBe(8);
  // The keys count from the episode that is playing: Down leads to the next one, and Up later
  // leads back.
  await app.press('Down Enter');
  await findPlayer(app).getByRole('heading', { name: 'Low Water' }).waitFor();
  // An episode that hasn't been watched starts near its beginning, while the first one, left past
  // 60, must resume there.
  expect(await app.waitUntilPlaying()).toBeLessThan(30);
  await pressControl(app, 'Categories');
  await app.press('Up Enter');
  await findPlayer(app).getByRole('heading', { name: 'Counted Flames' }).waitFor();
  expect(await app.waitUntilPlaying()).toBeGreaterThan(60);
});

test('a film that was left midway goes on there after a notice, and starts anew if it cannot be sought', async ({
  start,
}) => {
  const app = await start({ provider: 'panel' });
  const { page, lab } = app;
  // A locator is resolved anew at each click, so this one serves after every closing of the
  // player.
  const goOn = page.getByRole('button', { name: 'Continue Watching' });
  await openFirstList(app, '#/movies');
  await page.locator('.app-shell__vod-row').first().click();
  await page.getByRole('button', { name: 'Start Watching' }).click();
  await app.waitUntilPlaying();
  await page.mouse.move(700, 400, { steps: 2 });
  await page.getByRole('slider', { name: 'Progress' }).click();
  await expect.poll(app.waitUntilPlaying).toBeGreaterThan(60);
  await closePlayer(app);

  // While this fault is on, the stream ends by itself. That end must not replace the position
  // saved before, which is why Play has to continue past 60 once the fault is over.
  const endNotice = lab.faults.set({ kind: 'notice' });
  const readEvents = await recordPlayerEvents(app);
  await goOn.click();
  await expect.poll(async () => (await readEvents()).some(({ type }) => type === 'ended')).toBe(true);
  endNotice();
  await pressControl(app, 'Play');
  expect(await app.waitUntilPlaying()).toBeGreaterThan(60);
  await closePlayer(app);

  // The closed player's stream may stay open for a moment. The lab must count none before the next
  // attempt, so that an old connection has no part in its outcome.
  const waitUntilAlone = () => expect.poll(() => lab.streams.open).toBe(0);
  await waitUntilAlone();
  lab.faults.set({ kind: 'connections' });
  await goOn.click();
  const retry = page.getByRole('button', { name: 'Retry' });
  await retry.waitFor();
  await waitUntilAlone();
  await retry.click();
  // The saved position is past 60, so a value below 30 shows that the film began anew instead of
  // resuming.
  expect(await app.waitUntilPlaying()).toBeLessThan(30);
});

test('the next stream plays as soon as the provider no longer counts the last one', async ({ start }) => {
  const app = await start({ provider: 'playlist' });
  const { page, lab } = app;
  // Both faults stay on until the end of the test, so every change of stream below has to cope
  // with them.
  lab.faults.set({ kind: 'connections' });
  lab.faults.set({ kind: 'lingering', value: 3 });
  await openFirstList(app, '#/live');
  await page.getByTitle('TV Guide').click();
  // The guide has a stream open before anything is chosen, so Enter already has to follow one
  // stream with another.
  await expect.poll(() => lab.streams.open).toBe(1);
  await app.press('Enter');
  await app.waitUntilPlaying();

  await pressControl(app, 'Categories');
  await app.press('Down Enter');
  // The new title must be there first. Otherwise the previous channel, still playing, would
  // satisfy the next wait.
  await findPlayer(app, 'Tideline Two HD').waitFor();
  await app.waitUntilPlaying();
  await closePlayer(app);

  await openFirstList(app, '#/movies');
  await page.locator('.app-shell__vod-row').first().click();
  await page.getByRole('button', { name: 'Start Watching' }).click();
  await app.waitUntilPlaying();
  await closePlayer(app);

  // An error that lasts must still be shown: Retry has to appear within ten seconds, although
  // streams are given time in the cases above.
  lab.faults.set({ kind: 'status', value: 404, path: '/live/' });
  await openFirstList(app, '#/live');
  await page.locator('.app-shell__live-row').first().click();
  await page.getByRole('button', { name: 'Retry' }).waitFor({ timeout: 10_000 });
});

test('channels: the side list, a lock, the guide panel, and a favourite that is recorded', async ({
  start,
}) => {
  const app = await start({ provider: 'panel' });
  const { page } = app;
  const mouse = createMouse(app);
  const keypad = page.locator('.app-shell__parental-pin-modal');
  await turnLockOn(app, pin);
  await openFirstList(app, '#/live');
  // The order matters later: the first row becomes the first favourite and the second row the next
  // one, which is how they are played and recorded below.
  for (const row of [0, 1]) {
    await mouse.openMenu(row);
    await mouse.choose('Add to Favorites');
    await page.getByRole('dialog', { name: 'Select Favorite Playlist' }).getByRole('button').first().click();
    // The next row's menu can only be used once this dialog is gone.
    await page.getByRole('dialog').waitFor({ state: 'detached' });
  }
  await mouse.openMenu(2);
  await mouse.choose('Lock');
  await page.getByText('🔒').waitFor();

  const readEvents = await recordPlayerEvents(app);
  // For a moment after an item was locked, cards can't be opened, so this tries again.
  await expect
    .poll(async () => (await findPlayer(app).count()) || mouse.activate(0), { interval: 500 })
    .toBe(1);
  await app.waitUntilPlaying();
  await waitForBarePicture(app);
  // With the controls hidden, Right opens the list and Down moves to the second channel without
  // starting it.
  await app.press('Right Down');
  const listOpenedAt = await app.waitUntilPlaying();
  // Playback has to advance by more than 5 behind the open list, and the focus must still be in
  // the list afterwards.
  await expect.poll(app.waitUntilPlaying).toBeGreaterThan(listOpenedAt + 5);
  expect(await app.focused()).toBe('Tideline Two HD');

  await app.press('Enter');
  await findPlayer(app, 'Tideline Two HD').waitFor();
  await app.waitUntilPlaying();
  const readLaterEvents = await recordPlayerEvents(app);
  await app.waitUntilPlaying();
  // The first recorder has heard both channels, so it counts 2 sessions. The second began when the
  // second channel was already playing: a count of 1 shows that the stream wasn't started again.
  expect([countSessions(await readEvents()), countSessions(await readLaterEvents())]).toEqual([2, 1]);

  await pressControl(app, 'Categories');
  await app.press('Down Enter');
  await keypad.waitFor();
  // Cancelling the keypad must leave the unlocked channel playing, under its old title.
  await app.press('Esc');
  await keypad.waitFor({ state: 'detached' });
  await app.waitUntilPlaying();
  expect(await findPlayer(app).getAttribute('aria-label')).toBe('Tideline Two HD');

  // For a moment after the keypad was cancelled, the app doesn't ask for the PIN. So this tries again.
  await expect
    .poll(
      async () => {
        // Without a keypad the function ends with undefined, so the poll goes on and opens the
        // list again.
        if (await keypad.count()) return true;
        await pressControl(app, 'Categories');
        // No Down is needed here, unlike in the first attempt: Enter alone leads to the locked
        // channel.
        await app.press('Enter');
      },
      { interval: 1000 },
    )
    .toBe(true);
  await mouse.enterPin(pin);
  await findPlayer(app, 'Kestrel News').getByText('Evening Bulletin').waitFor();
  await app.waitUntilPlaying();
  expect(await keypad.count()).toBe(0);

  await pressControl(app, 'EPG');
  const card = page.locator('.app-playback__epg-card');
  // The label and the title are separate elements, and their texts are joined without a space.
  await expect.poll(() => card.textContent()).toMatch(/^CurrentEvening Bulletin/);
  await app.press('Right');
  expect(await card.textContent()).toMatch(/^Next/);
  await app.press('Esc');
  expect(await app.focused()).toBe('EPG');
  await closePlayer(app);
  // The focus returns to the channel watched last, not to the one from which the player was
  // opened.
  await expect.poll(app.focused).toContain('Kestrel News');

  await app.goto('#/favorites');
  await page.locator('.app-shell__playlist-card').first().click();
  await page.locator('.app-shell__live-row').first().click();
  await findPlayer(app).getByText('The Harbour Kitchen').waitFor({ state: 'attached' });
  await app.waitUntilPlaying();
  await pressControl(app, 'Record');
  await expect.poll(() => listTasks(page)).toMatchObject([{ status: 'recording' }]);
  const recordedFrom = await app.waitUntilPlaying();
  // Lets the recording gain some content before it is ended.
  await expect.poll(app.waitUntilPlaying).toBeGreaterThan(recordedFrom + 2);
  await pressControl(app, 'Categories');
  // Changing the channel has to finish the recording without Stop. The task keeps the programme
  // and the channel it began with.
  await app.press('Down Enter');
  await findPlayer(app, 'Tideline Two HD').locator('[aria-label="Record"]').waitFor({ state: 'attached' });
  await expect
    .poll(() => listTasks(page))
    .toMatchObject([{ status: 'completed', title: 'The Harbour Kitchen', subtitle: 'Tideline One HD' }]);
});

test('a past programme or a channel that fails is tried once in its other form', async ({ start }) => {
  // A time zone in which it is noon now, so that today's guide has past programmes.
  const hoursPastNoon = new Date().getUTCHours() - 12;
  // Signs in the Etc zones are reversed: Etc/GMT+3 is three hours behind UTC. At 15 UTC the
  // difference is 3, so the zone is Etc/GMT+3 and the clock shows 12. At 4 UTC it is -8, and
  // Etc/GMT-8 also gives 12.
  const env = { TZ: `Etc/GMT${hoursPastNoon < 0 ? '' : '+'}${hoursPastNoon}` };
  const app = await start({ provider: 'panel', env });
  const { page, lab } = app;
  // Repeated requests for one address count once, and the order of first use is kept. The result
  // is therefore the list of forms tried, here the name with an ending and then the bare number.
  const listTried = () => [
    ...new Set(lab.requests.flatMap(({ url }) => (url.startsWith('/timeshift/') ? path.basename(url) : []))),
  ];
  await openFirstList(app, '#/live');
  await page.getByTitle('TV Guide').click();
  await expect.poll(app.focused).toContain('The Harbour Kitchen');
  await app.press('Left');
  // Remembered because closing the player must bring the focus back to this very programme.
  const cell = await app.focused();

  const mend = lab.faults.set({ kind: 'status', value: 404, path: '/timeshift/' });
  await app.press('Enter');
  const retry = page.getByRole('button', { name: 'Retry' });
  await retry.waitFor();
  expect(listTried()).toEqual([expect.stringMatching(/^1001\.\w+$/), '1001']);

  mend();
  await retry.click();
  await app.waitUntilPlaying();
  // No error message may be left over from the failed attempt.
  expect(await page.locator('.app-shell__toast').count()).toBe(0);
  await closePlayer(app);
  await expect.poll(app.focused).toBe(cell);

  // Under either fault the channel has to play without Retry. Each fault is ended before the next
  // one is set, so they are tested apart.
  for (const fault of [{ kind: 'no-hls' }, { kind: 'status', value: 403, path: '/hls/' }] as const) {
    const mendHls = lab.faults.set(fault);
    await openFirstList(app, '#/live');
    await page.locator('.app-shell__live-row').first().click();
    await app.waitUntilPlaying();
    await closePlayer(app);
    mendHls();
  }

  // The channel has only HLS, whose server fails for a moment.
  const channel = `/live/${lab.panel.username}/${lab.panel.password}/1001`;
  const mendServer = lab.faults.set({ kind: 'status', value: 503, path: channel });
  // This fault outlives the one above. After `mendServer` the form with .ts still fails, so
  // playing again proves that Retry went back to HLS.
  lab.faults.set({ kind: 'status', value: 404, path: `${channel}.ts` });
  await openFirstList(app, '#/live');
  await page.locator('.app-shell__live-row').first().click();
  await retry.waitFor();
  mendServer();
  await retry.click();
  await app.waitUntilPlaying();
});
