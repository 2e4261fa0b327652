import { expect, test } from 'vitest';
import { classifyM3uEntry, extractSeriesDescriptor } from './classification';
import { createM3uParser } from './parser';

const parse = (...lines: string[]) => {
  const parser = createM3uParser();
  return [...parser.read(lines.join('\r\n')), ...parser.end()];
};
const url = 'http://tv.example/1';

test('reads attributes, title and address', () => {
  expect(
    parse(
      '#EXTM3U',
      '#EXTINF:-1 TVG-ID="one.example" tvg-logo="http://img.example/1.png" group-title="News, local",  One ',
      '#EXTVLCOPT:http-user-agent=x',
      '',
      ` ${url} `,
    ),
  ).toEqual([
    {
      title: 'One',
      url,
      groupTitle: 'News, local',
      logoUrl: 'http://img.example/1.png',
      xmltvId: 'one.example',
      routeType: 'live',
    },
  ]);
});

test('reads on where a piece ends', () => {
  const parser = createM3uParser();
  const pieces = ['#EXT', 'M3U\n#EXTINF:-1 tvg-id="o', 'ne",One\r', '\nhttp://tv.exam', 'ple/1', '\n'];
  const entries = pieces.flatMap((piece) => parser.read(piece));
  expect(entries).toMatchObject([{ title: 'One', url, xmltvId: 'one' }]);
});

test.each([
  ['takes the name when there is no title', ['#EXTINF:-1 tvg-name="One"', url], [['One', '']]],
  [
    'lets a group line win unless it is empty',
    ['#EXTINF:-1 group-title="A",One', '#EXTGRP:B', '#EXTGRP:', url],
    [['One', 'B']],
  ],
  [
    'ignores a group line and an address without an entry',
    ['#EXTGRP:B', url, '#EXTINF:-1,One', url, url],
    [['One', '']],
  ],
  ['drops an entry without an address', ['#EXTINF:-1,One', '#EXTINF:-1,Two', url], [['Two', '']]],
  [
    'passes over commas between attributes',
    ['#EXTINF:-1, tvg-logo="a",group-title="A",One, Two', url],
    [['One, Two', 'A']],
  ],
  ['mends a quote that is not closed', ['#EXTINF:-1 group-title="A,One', url], [['One', 'A']]],
  [
    'mends a quote too many',
    ['#EXTINF:-1 tvg-name="12" Mix" group-title="A, B",One', url],
    [['One', 'A, B']],
  ],
  [
    'leaves an odd quote in a title alone',
    ['#EXTINF:-1 group-title="A",One, 12" Mix', url],
    [['One, 12" Mix', 'A']],
  ],
])('%s', (_, lines, expected) => {
  expect(parse(...lines).map(({ title, groupTitle }) => [title, groupTitle])).toEqual(expected);
});

test('takes a line without a scheme for the address only when no better one follows', () => {
  const entries = parse(
    '#EXTINF:-1,One',
    '</div>',
    url,
    '#EXTINF:-1,Two',
    'two.ts',
    '<p>',
    '#EXTINF:-1,Three',
    'three.ts',
  );
  expect(entries.map((entry) => entry.url)).toEqual([url, 'two.ts', 'three.ts']);
});

test.each([
  ['Corvo Cinema', 'Series', 'http://vod.example:8080/u/p/7', 'live'],
  ['Drama S01E02', '', 'http://tv.example/u/p/7.ts', 'live'],
  ['Corvo Cinema', '', 'http://tv.example/u/p/7.mp4', 'movie'],
  ['One', '', 'http://tv.example/movie/p/7.ts', 'movie'],
  ['One', '', 'http://tv.example/series/p/7', 'serie'],
  ['News 24x7', '', url, 'live'],
  ['Drama 24x70', '', url, 'serie'],
  ['Drama S01E02', 'Movies', 'http://tv.example/movie/1', 'serie'],
  ['Drama 1x02', '', url, 'serie'],
  ['One', 'TV Shows', url, 'serie'],
  ['One', 'News', 'http://tv.example/series/1', 'serie'],
  ['One', 'News', 'http://tv.example/vod/1', 'movie'],
  ['One', 'Cinema', url, 'movie'],
  ['One', 'News', 'http://tv.example/1.MKV?token=1', 'movie'],
  ['One', 'News', 'http://tv.example/1.mp4', 'live'],
  ['Showtime', 'Filmography', 'http://tv.example/1.mkv.ts', 'live'],
  ['Corvo Cinema', 'Movies HD', 'http://tv.example/live/u/p/7.ts', 'live'],
])('takes %j in %j at %s for %s', (title, group, address, type) => {
  expect(classifyM3uEntry(title, group, address)).toBe(type);
});

test.each([
  ['Show.Name.S02E05.The.Trip', ['Show Name', 2, 5, 'The Trip']],
  ['Show S01 E02', ['Show', 1, 2, 'Show S01 E02']],
  ['Show - 3x07 - Home', ['Show', 3, 7, 'Home']],
  ['Show S01E02: Home', ['Show S01E02: Home', 1, null, 'Show S01E02: Home']],
  ['- S01E02', ['- S01E02', 1, 2, '- S01E02']],
])('reads the episode %j', (title, expected) => {
  expect(Object.values(extractSeriesDescriptor(title))).toEqual(expected);
});

const long = (text: string) => text.repeat(100_000);

// If the parser tried each character as a new start, each of these would take more than ten seconds.
test.each([
  ['letters before the title', () => parse(`#EXTINF:${long('a')}`, url)],
  ['letters after a lone quote', () => parse(`#EXTINF:-1 " ${long('a')},One`, url)],
  ['spaces in a URL', () => parse('#EXTINF:-1,One', `${url}${long(' ')}.ts`)],
  ['headers in a URL', () => parse('#EXTINF:-1,One', `${url}${long('|a=')}\u2028.ts`)],
  ['dots in a title', () => extractSeriesDescriptor(`Show${long('.')}One`)],
  ['episodes in a title', () => extractSeriesDescriptor(`Show${long(' 1x1')}\u2028One`)],
])('reads countless %s at once', (_, read) => {
  // The processor's time, not the clock's: other programs may keep the machine busy.
  const start = process.cpuUsage();
  read();
  expect(process.cpuUsage(start).user).toBeLessThan(2_000_000);
});
