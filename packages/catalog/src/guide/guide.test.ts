/*
 * Tests the way of a guide from a server's answer to the programmes shown, and the replay of past
 * ones. `programmes` makes finished entries for the selection functions, and `programmesAsRows`
 * turns the same entries into rows that the browser has to parse. In the browser tests,
 * `answerWith` replaces `fetch` and hands out its answers in order, so the count of requests also
 * decides which guide a call gets.
 */
import type { Asset, GuideEntry } from '@qelvo/library';
import { expect, test, vi } from 'vitest';
import { createXtreamGuideBrowser } from './browser';
import { buildCatchupUrl, createCatchupAsset } from './catchup';
import { parseGuideEntries } from './entries';
import {
  getGuideEntryProgress,
  resolveCurrentAndNextGuideEntries,
  resolveGuideWindowEntries,
} from './selection';

const hour = 3_600_000;
/**
 * Months count from 0 in `Date.UTC`, so this is noon on 5 March.
 */
const noon = Date.UTC(2024, 2, 5, 12);

/**
 * Makes programmes of one hour. Each number says how many hours after noon a programme starts, and is also
 * its title.
 */
const programmes = (...starts: number[]): GuideEntry[] =>
  starts.map((start) => ({
    id: `${start}`,
    url: '',
    channelId: 'c',
    title: `${start}`,
    description: '',
    iconUrl: '',
    startAt: new Date(noon + start * hour).toISOString(),
    stopAt: new Date(noon + (start + 1) * hour).toISOString(),
  }));

// The programme -1 ends exactly at noon and no longer counts as on air, while 0 starts then and
// does. The starts are out of order on purpose: in the gap, 2 must be chosen although 3 comes
// first.
test.each([
  ['the programme on air and its successor', [1, -1, 0], '0', '1'],
  ['the next one in a gap', [-2, 3, 2], undefined, '2'],
  ['nothing when all is over', [-2, -1], undefined, undefined],
])('selects %s', (_, starts, current, next) => {
  const selection = resolveCurrentAndNextGuideEntries(programmes(...starts), noon);
  expect([selection.current?.title, selection.next?.title]).toEqual([current, next]);
});

test('shows the entries around the present', () => {
  const titles = (starts: number[], options = {}) =>
    resolveGuideWindowEntries(programmes(...starts), { now: noon, ...options }).map(({ title }) => title);
  const day = Array.from({ length: 24 }, (_, index) => index - 12);
  // By default, four programmes before the one on air and eight after it are kept. When everything
  // is over, as in the next case, the last five remain.
  expect(titles(day)).toEqual(['-4', '-3', '-2', '-1', '0', '1', '2', '3', '4', '5', '6', '7', '8']);
  expect(titles([-6, -5, -4, -3, -2, -1])).toEqual(['-5', '-4', '-3', '-2', '-1']);
  expect(titles(day, { maxPast: 0, maxFuture: 1 })).toEqual(['0', '1']);
  expect(titles([])).toEqual([]);
});

test('measures how far a programme has run', () => {
  const [guide] = programmes(0);
  if (!guide) throw new Error('no programme');
  expect(getGuideEntryProgress(guide, noon + hour / 4)).toBe(0.25);
  expect(getGuideEntryProgress(guide, noon - hour)).toBe(0);
  expect(getGuideEntryProgress({ ...guide, stopAt: 'later' }, noon)).toBeNull();
});

/**
 * The start 1709667000 is 19:30 UTC on 5 March 2024, and the stop is 2,700 seconds later, at
 * 20:15. The row with equal times and the one that starts "soon" are dropped. Both rows with the
 * id 7 share one map key, so the later one replaces the earlier, and sorting then puts "Evening"
 * first.
 */
const rows = [
  { id: 7, start_timestamp: '1709667000', stop_timestamp: '1709669700', title: btoa('Night Watch') },
  { id: 8, start: '2024-03-05T18:00:00Z', end: '2024-03-05T19:30:00Z', name: 'Evening', desc: 'Plain text' },
  { id: 9, start: 5, stop: 5 },
  { id: 10, start: 'soon', stop: 1709667000 },
  { id: 7, start_timestamp: 1709667000, stop_timestamp: 1709669700, title: 'Night Shift' },
];

test.each([
  ['a bare list', rows],
  ['a list under any name', { total: 5, programmes: rows }],
])('reads %s', (_, answer) => {
  const entries = parseGuideEntries(answer, 'c', 'http://guide');
  expect(entries.map(({ title, startAt, stopAt }) => [title, startAt, stopAt])).toEqual([
    ['Evening', '2024-03-05T18:00:00.000Z', '2024-03-05T19:30:00.000Z'],
    ['Night Shift', '2024-03-05T19:30:00.000Z', '2024-03-05T20:15:00.000Z'],
  ]);
});

const readTitles = (titles: readonly string[]) => {
  // Small rising numbers serve as seconds since the epoch, so each programme lasts one second and
  // sorting keeps the order of the titles.
  const answer = titles.map((title, index) => ({ title, start: index + 1, stop: index + 2 }));
  return parseGuideEntries(answer, 'c', 'http://guide').map(({ title }) => title);
};

// The titles are encoded together, because the text reader is given all texts of an answer at
// once. Letters of several bytes, line breaks, control characters and an empty title must all
// survive.
test.each([[['FBI']], [['Żaba i wąż\nodc. 3', 'Up', '']], [['Late \u0086News\u0087 at Ten', 'M\u0001']]])(
  'decodes all of %j',
  (titles) => {
    expect(readTitles(titles.map((title) => Buffer.from(title).toString('base64')))).toEqual(titles);
  },
);

test('decodes a text that was cut inside its last letter', () => {
  // "é" takes two bytes in UTF-8. Without the second, the first is decoded to the replacement
  // character.
  expect(readTitles([Buffer.from('Cut at é').subarray(0, -1).toString('base64')])).toEqual(['Cut at \uFFFD']);
});

// Words such as "Lifetime" and "Quiz" consist only of Base64 letters and have a length divisible
// by four, so their form alone doesn't show that they are plain text. In the last list, the
// ordinary title beside it keeps the first text from being decoded.
test.each([[['Lifetime']], [['Football', 'Quiz', 'Film']], [['a=b=c=d=']], [['RkJJ', 'The Evening News']]])(
  'decodes none of %j',
  (titles) => {
    expect(readTitles(titles)).toEqual(titles);
  },
);

const live = 'http://panel.example:8080/live/anna/secret/1234.ts?token=1';
const startAt = '2024-03-05T19:30:00.000Z';
const endAt = '2024-03-05T20:15:30.000Z';
/**
 * From 19:30:00 to 20:15:30 are 45.5 minutes, which are rounded down to 45. The query of the live
 * address is dropped.
 */
const replayed = 'http://panel.example:8080/timeshift/anna/secret/45/2024-03-05:19-30/1234';

// Each change overrides the defaults, in which the present is exactly the programme's end. That
// already counts as ended, while one millisecond earlier gives null. A programme of 59 seconds has
// 0 whole minutes and can't be replayed.
test.each([
  ['an ended programme', {}, `${replayed}.ts`],
  ['an ended programme without extension', { preserveStreamExtension: false }, replayed],
  ['a running programme', { now: Date.parse(endAt) - 1 }, null],
  ['a programme under a minute', { endAt: '2024-03-05T19:30:59.000Z' }, null],
  ['a programme without times', { startAt: '' }, null],
  ['an address of another form', { liveUrl: 'http://panel.example/1234.ts' }, null],
  ['no address', { liveUrl: '' }, null],
])('the replay address of %s', (_, change, expected) => {
  expect(buildCatchupUrl({ liveUrl: live, startAt, endAt, now: Date.parse(endAt), ...change })).toBe(
    expected,
  );
});

test('makes a past programme playable without telling the account to the log', () => {
  const log = vi.spyOn(console, 'info').mockImplementation(() => {});
  const [guide] = programmes(-3);
  if (!guide) throw new Error('no programme');
  const channel = { id: 'c', name: 'One', url: live, hasCatchup: true } as Asset;
  expect(createCatchupAsset(channel, { ...guide, title: 'News' }, noon)).toMatchObject({
    id: 'c::catchup::-3',
    name: 'One - News',
    playbackSourceAssetId: 'c',
  });
  // The replay address contains both the user name and the password, so logging it whole would
  // fail here.
  expect(JSON.stringify(log.mock.calls)).not.toMatch(/anna|secret/);
  expect(createCatchupAsset({ ...channel, hasCatchup: false }, guide, noon)).toBeNull();
});

/**
 * A `Response` is passed on as it is, for errors and complaints. Other values are wrapped in an
 * object, as servers do that don't answer with a bare list.
 */
const answerWith = (...answers: unknown[]) =>
  vi.fn(async (_url: string) => {
    const answer = answers.shift();
    return answer instanceof Response ? answer : Response.json({ list: answer });
  });
/**
 * The leading space and the capital letters check that such an address still counts as a guide
 * URL.
 */
const guideChannel = {
  id: 'c',
  xmltvChannelId: ' HTTP://panel.example/player_api.php?username=a&stream_id=1',
};

// In the first round the short guide has only programme 0, so the full one is requested too. The
// second round finds both in the cache, and so does `listAll`, because it shares the key of the
// full guide. Clearing another channel's guides must not remove them.
test('asks for the full guide only when the short one lacks the next programme, and only once', async () => {
  const fetchImpl = answerWith(programmesAsRows(0), programmesAsRows(-1, 0, 1));
  const browser = createXtreamGuideBrowser({ fetchImpl, now: () => noon });
  for (let round = 0; round < 2; round += 1) {
    const titles = (await browser.listCurrentAndNext(guideChannel)).map(({ title }) => title);
    expect(titles).toEqual(['0', '1']);
  }
  expect(fetchImpl.mock.calls.map(([url]) => new URL(url).search)).toEqual([
    '?username=a&stream_id=1&action=get_short_epg',
    '?username=a&stream_id=1&action=get_simple_data_table',
  ]);
  browser.clearCache({ assetId: 'other' });
  await browser.listAll(guideChannel);
  expect(fetchImpl).toHaveBeenCalledTimes(2);
});

function programmesAsRows(...starts: number[]) {
  return programmes(...starts).map(({ title, startAt, stopAt }) => ({ title, start: startAt, stop: stopAt }));
}

test('asks again for a guide that has grown old', async () => {
  // Only `Date` is faked, so that timers and other waiting in the request code go on as usual. One
  // day is well beyond the six hours for which a guide is kept.
  vi.useFakeTimers({ toFake: ['Date'], now: noon });
  const fetchImpl = answerWith(programmesAsRows(0), programmesAsRows(0, 1));
  const browser = createXtreamGuideBrowser({ fetchImpl });
  const lengths = [await browser.listAll(guideChannel), await browser.listAll(guideChannel)];
  vi.setSystemTime(Date.now() + 24 * 60 * 60_000);
  lengths.push(await browser.listAll(guideChannel));
  vi.useRealTimers();
  expect(lengths.map(({ length }) => length)).toEqual([1, 1, 2]);
});

test('a failed request is not kept, and is not followed by one for the full guide', async () => {
  // The second answer holds both programmes. If the full guide were requested after the failure,
  // it would use up this answer and the first call would succeed instead of being rejected.
  const fetchImpl = answerWith(new Response('', { status: 503 }), programmesAsRows(0, 1));
  const browser = createXtreamGuideBrowser({ fetchImpl, now: () => noon });
  await expect(browser.listCurrentAndNext(guideChannel)).rejects.toMatchObject({
    name: 'GuideBrowseError',
    code: 'bad_response',
    details: { status: 503 },
  });
  expect(await browser.listCurrentAndNext(guideChannel)).toHaveLength(2);
});

test('a complaint is not kept as an empty guide', async () => {
  // The complaint has status 200 and contains no list, so only its `error` field tells it from an
  // empty guide.
  const fetchImpl = answerWith(Response.json({ error: 'Too many requests' }), programmesAsRows(0, 1));
  const browser = createXtreamGuideBrowser({ fetchImpl });
  await expect(browser.listAll(guideChannel)).rejects.toMatchObject({ code: 'bad_response' });
  expect(await browser.listAll(guideChannel)).toHaveLength(2);
});

// These addresses are turned away before anything is sent, so the result is an empty list and not
// an error.
test.each([null, '', 'one.example', 'ftp://one.example'])(
  'a channel with the guide %j has none',
  async (id) => {
    const fetchImpl = answerWith();
    const browser = createXtreamGuideBrowser({ fetchImpl });
    expect(await browser.listAll({ id: 'c', xmltvChannelId: id })).toEqual([]);
    expect(await browser.listCurrentAndNext({ id: 'c', xmltvChannelId: id })).toEqual([]);
    expect(fetchImpl).not.toHaveBeenCalled();
  },
);
