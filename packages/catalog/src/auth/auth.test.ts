/*
 * Runs `authenticateProvider` through the real gateway with only `fetch` replaced, so the
 * requests, the reading of answers and the error codes are tested together. A test passes its
 * server answers to `authenticate` in the order in which they will be requested, then awaits
 * `result` or expects it to reject. The rules for expiry dates are tested directly on
 * `resolveXtreamExpirationDate`.
 */
import type { Provider } from '@qelvo/library';
import { expect, test, vi } from 'vitest';
import { createProvider } from '../testing/provider';
import { authenticateProvider, resolveXtreamExpirationDate } from './authenticateProvider';
import { createFetchProviderAuthGateway } from './gateway';

const panel = createProvider({ login: 'an na', password: 'p&w', xtreamUrl: ' http://panel.example/tv/ ' });
const playlist = { ...panel, isXtream: false, xtreamUrl: '', url: 'https://list.example/tv.m3u' };
const now = new Date('2024-03-05T12:00:00Z');

const authenticate = (provider: Provider, ...answers: (Response | Error)[]) => {
  const fetchImpl = vi.fn(async (_url: string, _init?: RequestInit) => {
    // Each request uses up one answer. When none is left, the request fails like a lost
    // connection.
    const answer = answers.shift() ?? new Error('one request too many');
    if (answer instanceof Error) throw answer;
    return answer;
  });
  const gateway = createFetchProviderAuthGateway({ fetchImpl });
  // The mode is 'url' even for `panel`, so a panel login happens only because the provider's own
  // fields call for it.
  return { fetchImpl, result: authenticateProvider({ provider, mode: 'url', gateway, now }) };
};

// The formats come out trimmed, in lower case and without the second "ts", then sorted from Z to
// A. In the address, the outer spaces are gone and the login and password are escaped.
test('logs in to a panel and keeps its formats and expiry date', async () => {
  const { fetchImpl, result } = authenticate(
    panel,
    Response.json({
      user_info: { auth: 1, exp_date: '1735689600', allowed_output_formats: ['m3u8', ' TS', 'rtmp', 'ts'] },
    }),
  );
  expect(await result).toEqual({
    ...panel,
    allowedFormats: ['ts', 'rtmp', 'm3u8'],
    expirationDate: '2025-01-01T00:00:00.000Z',
  });
  expect(fetchImpl.mock.calls[0]?.[0]).toBe(
    'http://panel.example/tv/player_api.php?username=an+na&password=p%26w',
  );
});

test.each([
  ['a refused login', Response.json({ user_info: { auth: 0 } }), { code: 'bad_response' }],
  ['a refused login as text', Response.json({ user_info: { auth: '0' } }), { code: 'bad_response' }],
  [
    'a banned account',
    Response.json({ user_info: { auth: 1, status: 'Banned' } }),
    { details: { isLoginRefused: true } },
  ],
  ['an HTTP failure', new Response('', { status: 403 }), { code: 'bad_response', details: { status: 403 } }],
  ['an answer that is no JSON', new Response('<html>'), { code: 'unreadable_data' }],
  ['no connection', new Error('offline'), { code: 'network', message: 'offline' }],
  [
    'an expired account',
    Response.json({ user_info: { exp_date: 1700000000 } }),
    { code: 'expired', details: { expirationDate: '2023-11-14T22:13:20.000Z' } },
  ],
])('reports %s', async (_, answer, failure) => {
  await expect(authenticate(panel, answer).result).rejects.toMatchObject({
    name: 'ProviderAuthError',
    ...failure,
  });
});

// None of these values gives a usable date: 20 nines, taken as seconds, lie far beyond the range
// of `Date`. A year after 29 February 2024 is 1 March 2025, because `setFullYear` rolls over a day
// that doesn't exist.
test.each([null, '', '0', -5, '9'.repeat(20)])('an account with the expiry %j lasts a year', (value) => {
  const { date, unlimited, expired } = resolveXtreamExpirationDate(value, new Date(2024, 1, 29));
  expect([date, unlimited, expired]).toEqual([new Date(2025, 2, 1), true, false]);
});

// The comparison is strict: an expiry equal to `now` still counts as valid, and one second earlier
// doesn't.
test('an account expires after its date, not on it', () => {
  expect(resolveXtreamExpirationDate(now.getTime() / 1000, now).expired).toBe(false);
  expect(resolveXtreamExpirationDate(now.getTime() / 1000 - 1, now).expired).toBe(true);
});

test('accepts a playlist by its content type alone', async () => {
  const head = new Response(null, { headers: { 'content-type': 'application/vnd.apple.mpegURL' } });
  const { fetchImpl, result } = authenticate(playlist, head);
  expect(await result).toEqual(playlist);
  expect(fetchImpl).toHaveBeenCalledTimes(1);
});

test('looks into a playlist when HEAD tells nothing', async () => {
  const { fetchImpl, result } = authenticate(
    playlist,
    new Error('HEAD refused'),
    new Response('#EXTM3U\n', { status: 206 }),
  );
  expect(await result).toEqual(playlist);
  // The second call is the GET. Byte positions in a range include the last one, so 0-1023 asks for
  // 1024 bytes.
  expect(fetchImpl.mock.calls[1]?.[1]).toMatchObject({ method: 'GET', headers: { Range: 'bytes=0-1023' } });
});

// The stream never closes, so this test ends only if the probe stops reading by itself.
test('gives up on an endless stream that is no playlist', async () => {
  const stream = new ReadableStream({ pull: (body) => body.enqueue(new Uint8Array(1_000_000)) });
  const { result } = authenticate(playlist, new Response(null, { status: 405 }), new Response(stream));
  await expect(result).rejects.toMatchObject({ code: 'not_m3u_playlist' });
});

// The credentials in the query select the panel login, whose `xtreamUrl` is empty here. The
// address is refused before a request is sent; a request would find no answer and fail with
// another code.
test('takes a playlist address with credentials for a panel account', async () => {
  const url = 'http://panel.example/get.php?username=a&password=b';
  const { result } = authenticate({ ...playlist, url });
  await expect(result).rejects.toMatchObject({ code: 'invalid_url' });
});
