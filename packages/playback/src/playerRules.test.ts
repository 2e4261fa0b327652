import { expect, it } from 'vitest';
import { resolveAlternateUrl } from './playerRules';

const past = 'http://p.example/timeshift/u/p/60/2026-01-01:10-00/5';

it.each([
  ['a::catchup::b', `${past}.ts?a=1`, `${past}?a=1`],
  ['a::catchup::b', past, `${past}.ts`],
  ['a::catchup::b', 'http://p.example/live/u/p/5.ts', null],
  ['a', 'http://p.example/live/u/p/5.m3u8?a=1', 'http://p.example/live/u/p/5.ts?a=1'],
  ['a', 'http://p.example/live/u/p/5.ts', null],
  ['a', 'http://p.example/live/news.m3u8', null],
])('tries %s at %s the other way', (referenceId, playbackUrl, expected) => {
  const failed = { status: 'error', hasRetried: false, referenceId, playbackUrl } as const;
  expect(resolveAlternateUrl(failed)).toBe(expected);
  expect(resolveAlternateUrl({ ...failed, hasRetried: true })).toBeNull();
});
