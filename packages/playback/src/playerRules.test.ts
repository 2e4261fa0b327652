import { expect, it } from 'vitest';
import { resolveCatchupRetryUrl } from './playerRules';

it.each([
  [
    'http://p.example/timeshift/u/p/60/2026-01-01:10-00/5.ts?a=1',
    'http://p.example/timeshift/u/p/60/2026-01-01:10-00/5?a=1',
  ],
  [
    'http://p.example/timeshift/u/p/60/2026-01-01:10-00/5',
    'http://p.example/timeshift/u/p/60/2026-01-01:10-00/5.ts',
  ],
  ['http://p.example/live/u/p/5.ts', null],
])('tries the past programme %s the other way', (playbackUrl, expected) => {
  const failed = { status: 'error', hasRetried: false, referenceId: 'a::catchup::b', playbackUrl } as const;
  expect(resolveCatchupRetryUrl(failed)).toBe(expected);
  expect(resolveCatchupRetryUrl({ ...failed, hasRetried: true })).toBeNull();
});
