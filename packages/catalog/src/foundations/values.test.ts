/*
 * Tests how loosely typed values from servers become whole numbers, stream formats and times.
 */
import { expect, test } from 'vitest';
import { parseAllowedFormats, parseDateText, resolveLossyInt, serializeAllowedFormats } from './values';

// ".5" gives 0 only through `parseFloat`, and 400 nines overflow to infinity, which becomes 0. The
// number -2.5 is rounded down, not towards zero.
test.each([
  ['12.9', 12],
  ['1e5', 1],
  ['.5', 0],
  [' -7 days', -7],
  ['', 0],
  ['none', 0],
  ['9'.repeat(400), 0],
  [-2.5, -3],
  [true, 0],
  [null, 0],
])('reads %j as the whole number %d', (value, expected) => {
  expect(resolveLossyInt(value)).toBe(expected);
});

test('brings stream formats into their normal form', () => {
  expect(parseAllowedFormats(' TS , m3u8,ts,,HLS')).toEqual(['ts', 'm3u8', 'hls']);
  expect(parseAllowedFormats(null)).toEqual([]);
  expect(serializeAllowedFormats(['TS', 'ts', 'm3u8'])).toBe('ts,m3u8');
});

test('takes only real dates for dates', () => {
  expect(parseDateText('2024-03-05T19:30:00Z')).toBe(Date.UTC(2024, 2, 5, 19, 30));
  // A date with a time but no zone is read as local time.
  expect(parseDateText('2024-03-05 19:30:00')).toBe(new Date(2024, 2, 5, 19, 30).getTime());
  expect(parseDateText('Channel 5')).toBeNaN();
});
