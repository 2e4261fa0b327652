import { buildStableNumericId } from '@qelvo/common';
import { expect, test } from 'vitest';
import { buildEpisodeId } from './identifiers';

// Stored libraries contain these numbers. If they changed, no stored M3U record would be found again.
test.each([
  ['', 5381],
  ['abc', 193485963],
  ['\u{1F600}', 5381 * 33 * 33 + 0xd83d * 33 + 0xde00],
])('hashes %j code unit by code unit', (seed, expected) => {
  expect(buildStableNumericId(seed)).toBe(expected);
});

test('puts the number of an M3U episode before its kind', () => {
  expect(buildEpisodeId('p', 's', 't', 'u')).toMatch(/^m3u:p:serie:\d+:episode$/);
});
