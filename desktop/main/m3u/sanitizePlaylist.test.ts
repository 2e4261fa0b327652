/*
 * Compares the sanitizer's whole result for one untidy list and two refused ones, so a line too
 * many fails as well as a lost one.
 */
import { expect, it } from 'vitest';
import { sanitizeDesktopM3uPlaylist } from './sanitizePlaylist';

it('keeps what the player can use', () => {
  const playlist = [
    '\uFEFF#extm3u url-tvg="guide.xml"',
    '#extinf:-1 tvg-logo="one.png" group-title="News",One',
    '#EXTVLCOPT:network-caching=1000',
    '#extgrp:News',
    '</div>',
    'http://tv.example/1',
    '#EXTINF:-1,Two',
    'rtmp://tv.example/2',
    'http://tv.example/without-information',
  ].join('\r\n');
  // Only the first of three URLs counts: the second isn't http(s), and the third has no #EXTINF
  // line of its own.
  expect(sanitizeDesktopM3uPlaylist(playlist)).toEqual({
    ok: true,
    streamCount: 1,
    text: '#EXTM3U\n#EXTINF:-1 tvg-logo="" group-title="News",One\n#EXTGRP:News\nhttp://tv.example/1\n',
  });
});

it.each([
  ['#EXTINF:-1,One\nhttp://tv.example/1', 'invalid-playlist'],
  ['#EXTM3U\n#EXTINF:-1,One\nfile:///one.ts', 'no-supported-streams'],
])('refuses %j with %s', (text, errorCode) => {
  expect(sanitizeDesktopM3uPlaylist(text)).toEqual({ ok: false, errorCode });
});
