import { expect, it } from 'vitest';
import { looksLikeHlsStreamUrl, resolveStreamRetryCandidates } from './candidates';

const proxied = (address: string) => `http://127.0.0.1:9/p?url=${encodeURIComponent(address)}`;

it.each([
  [
    'http://a/1.ts',
    { enableProtocolRetry: true },
    ['http://a/1.ts', 'http://a/1.m3u8', 'https://a/1.ts', 'https://a/1.m3u8'],
  ],
  ['http://a/1.TS?t=1', {}, ['http://a/1.TS?t=1', 'http://a/1.m3u8?t=1']],
  [
    'http://a/1.ts',
    { enableProtocolRetry: true, httpsOnlyStreams: true },
    ['https://a/1.ts', 'https://a/1.m3u8'],
  ],
  ['http://a/1.ts', { httpsOnlyStreams: true }, ['http://a/1.ts']],
  [proxied('http://a/1.ts?t=1'), {}, [proxied('http://a/1.ts?t=1'), proxied('http://a/1.m3u8?t=1')]],
  ['/a.ts?x=1', { enableProtocolRetry: true }, ['/a.ts?x=1', '/a.m3u8?x=1']],
  [' ', {}, ['']],
])('tries %s with %o as %j', (streamUrl, options, urls) => {
  const input = { streamUrl, httpsOnlyStreams: false, enableProtocolRetry: false, ...options };
  expect(resolveStreamRetryCandidates(input).map(({ url }) => url)).toEqual(urls);
});

it.each([
  ['http://a/1.m3u8#start', true],
  ['http://a/get?type=m3u8', false],
  [proxied('http://a/1.m3u8?t=1'), true],
])('takes %s for HLS: %s', (address, isHls) => {
  expect(looksLikeHlsStreamUrl(address)).toBe(isHls);
});
