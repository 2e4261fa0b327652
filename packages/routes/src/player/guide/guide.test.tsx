// @vitest-environment happy-dom

import { appXtreamGuideBrowser as guides } from '@qelvo/catalog';
import { type GuideEntry, appLibraryDatabase as library } from '@qelvo/library';
import { createAsset } from '@qelvo/library/testing';
import { clickButton } from '@qelvo/shell/testing';
import { expect, it, vi } from 'vitest';
import { channel, press, query, readFocused, showPlayer, wait } from '../testing/showPlayer';

const minuteMs = 60_000;

/**
 * Programmes of one minute each. "0" is the title of the current one, "1" of the next, "-1" of the previous.
 */
const listProgrammes = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, index) => {
    // Taking off half a programme puts the present in the middle of "0". With `from` at -1, index
    // 1 gives -0.5, so "0" began 30 seconds ago and ends in 30 seconds.
    const start = Date.now() + (from + index - 0.5) * minuteMs;
    const [startAt, stopAt] = [start, start + minuteMs].map((time) => new Date(time).toISOString());
    return {
      id: `p${from + index}`,
      title: `${from + index}`,
      description: '',
      startAt,
      stopAt,
    } as GuideEntry;
  });

/**
 * `nowAndNext` may be a promise, so that a test can hold back this answer apart from the full
 * guide. The channel is stored first, because the guide is looked up by the stored channel.
 */
async function showChannel(nowAndNext: GuideEntry[] | Promise<GuideEntry[]>, listAll: typeof guides.listAll) {
  await library.assets.upsert(createAsset({ id: 'channel', xmltvChannelId: 'http://panel/guide' }));
  vi.spyOn(guides, 'listCurrentAndNext').mockImplementation(async () => nowAndNext);
  vi.spyOn(guides, 'listAll').mockImplementation(listAll);
  return showPlayer(channel);
}

/**
 * Reads the card's title or, without an entry, the note, so one value tells which of the two is
 * shown.
 */
const readCard = () => query('.app-playback__epg-card strong, .app-playback__epg-note')?.textContent;

/**
 * Fifteen presses are more than the longest way here, the 14 steps from -4 to 10, so the result is
 * a real limit.
 */
async function stepToEnd(key: string) {
  for (let count = 0; count < 15; count++) await press(key);
  return readCard();
}

it('steps four programmes back and ten on, opens at the present again, and closes before the player', async () => {
  // Reaches three programmes beyond -4 and two beyond 10, so it is not the end of the data that
  // stops the steps.
  const full = listProgrammes(-7, 12);
  const { onClose } = await showChannel(listProgrammes(0, 1), async () => full);
  await clickButton('EPG');
  // The array is evaluated from left to right, so the run to the right starts at -4.
  expect([readCard(), await stepToEnd('ArrowLeft'), await stepToEnd('ArrowRight')]).toEqual([
    '0',
    '-4',
    '10',
  ]);
  await press('Escape');
  expect(readFocused()).toBe('EPG');
  await press('Enter');
  expect(readCard()).toBe('0');
  await press('Escape');
  expect(onClose).not.toHaveBeenCalled();
  await press('Escape');
  expect(onClose).toHaveBeenCalledOnce();
});

it('stops waiting for a slow guide, shows now and next, and drops the late answer', async () => {
  // `setTimeout` passes its third argument to `resolve`. The answer takes 3000 ms, longer than the
  // 2500 ms that the panel waits.
  const late = () =>
    new Promise<GuideEntry[]>((resolve) => setTimeout(resolve, 3000, listProgrammes(-7, 12)));
  await showChannel(listProgrammes(0, 1), late);
  await clickButton('EPG');
  // The two waits enclose the limit of 2500 ms: at 2400 the panel still loads, at 2600 it has
  // given up.
  await wait(2400);
  expect(readCard()).toBe('Loading guide…');
  await wait(200);
  expect(readCard()).toBe('0');
  await wait(5000);
  // The late list runs to 12, so stopping at "1" shows that it was not taken over.
  expect(await stepToEnd('ArrowRight')).toBe('1');
});

it('shows now and next also when they come after it has stopped waiting', async () => {
  // The promise below replaces this function with its `resolve` as soon as it is created, so the
  // test chooses when the answer comes.
  let answer = (_: GuideEntry[]) => {};
  await showChannel(new Promise((resolve) => (answer = resolve)), async () => []);
  await clickButton('EPG');
  await wait(3000);
  expect(readCard()).toBe('Program data unavailable.');
  answer(listProgrammes(0, 1));
  await wait(100);
  expect(readCard()).toBe('0');
});

// None of these has a programme on air. A list that ended with -2 opens four before its last
// entry, and one that begins with 2 opens at its first.
it.each([
  { name: 'all is over', listAll: async () => listProgrammes(-9, -2), expected: '-6' },
  { name: 'nothing has begun', listAll: async () => listProgrammes(2, 5), expected: '2' },
  {
    name: 'the guide fails',
    listAll: () => Promise.reject(new Error('down')),
    expected: 'Program data unavailable.',
  },
])('opens at $expected when $name', async ({ listAll, expected }) => {
  vi.spyOn(console, 'warn').mockImplementation(() => undefined);
  await showChannel([], listAll);
  await clickButton('EPG');
  expect(readCard()).toBe(expected);
});

it('names each programme in the header when it begins, also while nothing else happens', async () => {
  const full = listProgrammes(0, 9);
  await library.assets.upsert(createAsset({ id: 'channel', xmltvChannelId: 'http://panel/guide' }));
  // Filters anew at each call, so a later request begins with the programme that is on air by
  // then.
  vi.spyOn(guides, 'listCurrentAndNext').mockImplementation(async () =>
    full.filter(({ stopAt }) => Date.parse(stopAt) > Date.now()).slice(0, 2),
  );
  await showPlayer(channel);
  for (const title of ['1', '2', '3']) {
    // The test starts in the middle of "0", so each minute ends in the middle of the next
    // programme, well away from a change.
    await wait(minuteMs);
    expect(query('.app-playback__programme strong')?.textContent).toBe(title);
  }
});

it('asks a provider without a guide only once', async () => {
  await showChannel([], async () => []);
  // Long enough for ten programmes to pass, so a repeated request after the empty answer would
  // show.
  await wait(10 * minuteMs);
  expect(guides.listCurrentAndNext).toHaveBeenCalledOnce();
});
