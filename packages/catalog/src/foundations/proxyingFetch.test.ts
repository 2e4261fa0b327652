/*
 * Checks which address the function from `createDevProxyingFetch` passes on to the platform's
 * `fetch`. Each row sets up a page address and a desktop bridge, or none, as globals before the
 * call, because the function reads both when it sends a request. The options must arrive unchanged
 * on every route.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createDevProxyingFetch } from './proxyingFetch';

const fetchMock = vi.fn(async () => new Response());
beforeEach(() => vi.stubGlobal('fetch', fetchMock));
afterEach(() => {
  vi.unstubAllGlobals();
  fetchMock.mockClear();
});

const bridge = { proxyUrl: (url: string) => `proxy:${url}` };
/**
 * The host name of a file address is empty, so this page doesn't count as one from a development
 * server.
 */
const filePage = new URL('file:///app/index.html');
const devPage = new URL('http://localhost:5173/index.html');
const far = 'https://panel.example/a?b=c';

test.each([
  ['a provider through the bridge', filePage, bridge, far, `proxy:${far}`],
  ['an address object through the bridge', filePage, bridge, new URL(far), `proxy:${far}`],
  ['a request object through the bridge', filePage, bridge, { url: far }, `proxy:${far}`],
  ['a relative address unchanged', devPage, bridge, '/locale.json', '/locale.json'],
  ['a data address unchanged', filePage, bridge, 'data:,x', 'data:,x'],
  ['a provider unchanged without the bridge', filePage, undefined, far, far],
  [
    'a provider through the development server',
    devPage,
    undefined,
    far,
    `/__provider_proxy__?url=${encodeURIComponent(far)}`,
  ],
])('sends %s', async (_, page, qelvoDesktop, input, expected) => {
  vi.stubGlobal('location', page);
  vi.stubGlobal('qelvoDesktop', qelvoDesktop);
  const init = { method: 'GET', headers: { Range: 'bytes=0-1' } };
  await createDevProxyingFetch()?.(input, init);
  expect(fetchMock).toHaveBeenCalledWith(expected, init);
});
