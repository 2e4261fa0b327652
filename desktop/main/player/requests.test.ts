import { expect, it } from 'vitest';
import { parseCommandRequest, parseOpenRequest } from './requests';

const bounds = { x: 0, y: 0, width: 640, height: 360, scaleFactor: 1 };
const request = {
  sessionId: 'native:1',
  playbackSessionId: ' p ',
  isLive: false,
  title: 'Film',
  url: 'http://host/film.mkv',
  resumePosition: 0,
  bounds,
};

it.each([
  ['a title of 300 characters with its blanks', { title: ` ${'x'.repeat(298)} ` }, true],
  ['a title of 301 characters with its blanks', { title: ` ${'x'.repeat(299)} ` }, false],
  ['a blank title', { title: '  ' }, false],
  ['an address and a download', { downloadTaskId: 'task' }, false],
  ['a download beside an unusable address', { url: 'ftp://host/x', downloadTaskId: 'task' }, true],
  ['neither', { url: 'ftp://host/x' }, false],
  ['subtitles', { subtitleUrl: 'https://host/s.srt' }, true],
  ['subtitles of another scheme', { subtitleUrl: 'file:///s.srt' }, false],
  ['subtitles for a download', { url: '', downloadTaskId: 'task', subtitleUrl: 'https://host/s.srt' }, false],
  ['a position of a year', { resumePosition: 31_536_000 }, true],
  ['a position beyond a year', { resumePosition: 31_536_000.5 }, false],
  ['a position that is no number', { resumePosition: Number.NaN }, false],
  ['the largest surface', { bounds: { ...bounds, x: -16_384, width: 16_384, scaleFactor: 8 } }, true],
  ['a surface too wide', { bounds: { ...bounds, width: 16_384.5 } }, false],
])('%s', (_name, change, isValid) => {
  expect(parseOpenRequest({ ...request, ...change }) !== null).toBe(isValid);
});

it.each([
  [{ action: 'seek-relative', seconds: -86_400 }, true],
  [{ action: 'seek-relative', seconds: 86_401 }, false],
  [{ action: 'set-volume', volume: 100.5 }, false],
  [{ action: 'set-track', kind: 'subtitle', trackId: null }, true],
  [{ action: 'set-track', kind: 'subtitle' }, false],
  [{ action: 'set-track', kind: 'audio', trackId: '123456789' }, false],
  [{ action: 'raise-subtitles', isRaised: 'yes' }, false],
  [{ action: 'quit' }, false],
])('command %o', (command, isValid) => {
  expect(parseCommandRequest({ sessionId: 'a', command }) !== null).toBe(isValid);
});
