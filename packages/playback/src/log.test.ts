import { expect, it } from 'vitest';
import { sanitizePlaybackLogValue } from './log';

it.each([
  ['https://u:p@a.example:8443/live/u/p/index.M3U8?t=1', 'https://a.example/….m3u8'],
  ['http://a.example/live/u/pass word/7', 'http://a.example/…'],
  ['failed (http://a.example/live/u/p)w/7.ts) twice', 'failed (http://a.example/….ts) twice'],
  ['rtmp://u:p@a.example/live/7', 'rtmp://a.example/…'],
  [
    { count: 3, tried: [{ url: 'http://a.example/u/p/7.ts' }] },
    { count: 3, tried: [{ url: 'http://a.example/….ts' }] },
  ],
])('logs %j without the account', (value, logged) => {
  expect(sanitizePlaybackLogValue(value)).toEqual(logged);
});

// A log entry can contain any text from a film, such as a track's name. A regular expression that backtracks
// would need an hour for this text.
it('is not held up by an address of a million brackets', () => {
  expect(sanitizePlaybackLogValue(`a://b/${')'.repeat(1_000_000)}c`)).toBe('a://b/…');
});
