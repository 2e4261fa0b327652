import { expect, test } from 'vitest';
import { buildXtreamAuthUrl } from '../auth/gateway';
import { createProvider } from '../testing/provider';
import { createXtreamAddresses, resolvePreferredLiveFormat } from './addresses';
import { buildXtreamEpisodes } from './episodes';
import { resolveXtreamAddedAt, resolveXtreamCatchupInfo } from './records';

const provider = createProvider({
  xtreamUrl: 'http://panel.example/',
  login: 'an na',
  password: 'a@b/c#%',
});

test.each([
  [1700000000, 1700000000],
  ['1700000000', 1700000000],
  [1700000000000, 1700000000],
  ['2023-11-14T22:13:20Z', 1700000000],
  ['soon', 0],
  ['-4', 0],
  [null, 0],
])('reads the date %j as %d', (value, expected) => {
  expect(resolveXtreamAddedAt(value)).toBe(expected);
});

test.each([
  [{ tv_archive_duration: 3, catchup_days: 7 }, true, 3],
  [{ catchup_days: '7' }, true, 168],
  [{ timeshift: 2 }, true, 2],
  [{ catchup: true }, true, 0],
  [{ archive: 1 }, true, 0],
  [{ tv_archive_duration: '0' }, false, 0],
])('reads the archive of %j', (stream, hasCatchup, catchupHours) => {
  expect(resolveXtreamCatchupInfo(stream)).toEqual({ hasCatchup, catchupHours });
});

test.each([
  [null, ['ts', 'rtmp', 'm3u8'], 'm3u8'],
  ['ts', ['ts', 'hls'], 'm3u8'],
  [' TS ', ['rtmp'], 'ts'],
  [null, ['rtmp', 'ts'], 'rtmp'],
  [null, [], 'ts'],
])('of the format %j and the formats %j plays %s', (selectedFormat, allowedFormats, expected) => {
  expect(resolvePreferredLiveFormat({ ...provider, selectedFormat, allowedFormats })).toBe(expected);
});

test('encodes in stream addresses only what would break them', () => {
  const addresses = createXtreamAddresses(provider);
  expect(addresses.stream('live', 7, 'ts')).toBe('http://panel.example/live/an na/a@b%2Fc%23%25/7.ts');
  expect(addresses.episode(7, 'mkv')).toBe('http://panel.example/series/an%20na/a%40b%2Fc%23%25/7.mkv');
});

test.each([
  'http://panel.example:8080/#',
  'http://panel.example:8080/?lang=en#/login',
  ' http://panel.example:8080/ ',
  'http://panel.example:8080/get.php?username=anna&password=p&type=m3u_plus',
  'http://panel.example:8080/player_api.php',
  'http://panel.example:8080/XMLTV.php?username=anna',
])('logs in to a server and plays from it when its URL was given as "%s"', (xtreamUrl) => {
  expect(buildXtreamAuthUrl(xtreamUrl, 'anna', 'p')).toBe(
    'http://panel.example:8080/player_api.php?username=anna&password=p',
  );
  const { stream } = createXtreamAddresses({ ...provider, xtreamUrl, login: 'anna', password: 'p' });
  expect(stream('live', 7, 'ts')).toBe('http://panel.example:8080/live/anna/p/7.ts');
});

test('orders episodes by season and number and names those without a title', () => {
  const answer = {
    episodes: {
      2: [{ id: '21' }, { id: 'none' }],
      1: [
        { id: 12, episode_num: '2', title: ' Dusk ' },
        { id: 11, episode_num: 1, info: { title: 'Dawn', plot: 'It begins.' } },
      ],
    },
  };
  const episodes = buildXtreamEpisodes(answer, provider, { xtreamId: 5, name: 'Night Watch' });
  expect(episodes.map(({ id, name, season, sort }) => [id, name, season, sort])).toEqual([
    ['xtream:p:serie:5:episode:11', 'Dawn', 1, 1],
    ['xtream:p:serie:5:episode:12', 'Dusk', 1, 2],
    ['xtream:p:serie:5:episode:21', 'Night Watch S2 E0', 2, 3],
  ]);
  expect(episodes[0]).toMatchObject({ seriesId: 'xtream:p:serie:series:5', tmdbOverview: 'It begins.' });

  // The record of the series in its second category has episodes of its own.
  const [second] = buildXtreamEpisodes(answer, provider, { id: 'xtream:p:serie:series:5:9', xtreamId: 5 });
  expect(second?.id).toBe('xtream:p:serie:5:episode:11:9');
});

test.each([
  ['a list of seasons', [[{ id: 1 }], [], [{ id: 2 }, { id: 3 }]]],
  ['one flat list', [{ id: 3, season: 2 }, { id: 1 }, { id: 2, season: '2' }]],
])('reads episodes that come as %s', (_, episodes) => {
  const read = buildXtreamEpisodes({ episodes }, provider, { xtreamId: 5 });
  expect(read.map(({ xtreamId, season }) => `${xtreamId} in ${season}`)).toEqual([
    '1 in 0',
    '2 in 2',
    '3 in 2',
  ]);
});
