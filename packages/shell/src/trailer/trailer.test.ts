import { describe, expect, it } from 'vitest';
import {
  normalizeYouTubeVideoId,
  resolveTrailerEmbedOrigin,
  resolveTrailerIframeUrl,
} from './trailerAddress';

describe('normalizeYouTubeVideoId', () => {
  it.each([
    [' a_b-c123456 ', 'a_b-c123456'],
    ['https://www.youtube.com/watch?v=abcdefghijk&t=3', 'abcdefghijk'],
    ['https://youtu.be/abcdefghijk?si=x', 'abcdefghijk'],
    ['https://elsewhere.example/abcdefghijk', null],
    ['abcdefghi', null],
    ['abcdefgh.ijk', null],
    [null, null],
  ])('%s gives %s', (value, id) => expect(normalizeYouTubeVideoId(value)).toBe(id));
});

it.each([
  ['https://maker.example/', 'http://127.0.0.1:1', 'https://maker.example'],
  ['/service', 'http://127.0.0.1:1', 'http://127.0.0.1:1'],
  ['', 'http://127.0.0.1:1', 'http://127.0.0.1:1'],
  ['/service', '', null],
])('the trailer page of %s seen from %s is on %s', (base, page, origin) =>
  expect(resolveTrailerEmbedOrigin(base, page)).toBe(origin),
);

it('loads the trailer page through the proxy of the host', () => {
  const proxy = (url: string) => `http://127.0.0.1:9/request?url=${encodeURIComponent(url)}`;
  const address = 'https://maker.example/youtube/abcdefghijk';
  expect(resolveTrailerIframeUrl('abcdefghijk', 'https://maker.example/')).toBe(address);
  const proxied = new URL(resolveTrailerIframeUrl('abcdefghijk', 'https://maker.example', proxy));
  expect(proxied.pathname).toBe('/request');
  expect(Object.fromEntries(proxied.searchParams)).toEqual({ url: address, id: 'abcdefghijk' });
});
