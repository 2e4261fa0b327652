import { type Lab, startLab } from '@qelvo/lab';
import type { Provider } from '@qelvo/library';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { createProvider } from '../testing/provider';
import { createXtreamRemoteCatalogBrowser } from './browser';

let lab: Lab;
let provider: Provider;

beforeAll(async () => {
  lab = await startLab({ items: 600 });
  provider = createProvider({
    login: lab.panel.username,
    password: lab.panel.password,
    xtreamUrl: lab.panel.url,
    allowedFormats: ['ts', 'rtmp', 'm3u8'],
  });
});
afterEach(() => {
  lab.faults.clear();
  lab.requests.length = 0;
});
afterAll(() => lab.close());

const requestedActions = () => lab.requests.map(({ action }) => action);

test('reads the whole catalogue, each list once', async () => {
  const browser = createXtreamRemoteCatalogBrowser();
  const playlists = await browser.listPlaylists(provider, 'live');
  expect(playlists).toHaveLength(lab.categoryCounts.live);

  const channels = await browser.listAssetsByProvider(provider, 'live');
  expect(channels).toHaveLength(lab.counts.live);
  const playlistIds = new Set(playlists.map(({ id }) => id));
  expect(channels.every(({ playlistId }) => playlistIds.has(playlistId ?? ''))).toBe(true);
  expect(channels.every(({ url }) => url.endsWith('.m3u8'))).toBe(true);

  expect(await browser.listAssetsByProvider(provider, 'movie')).toHaveLength(lab.counts.movie);
  const series = await browser.listSeriesByProvider(provider);
  expect(series).toHaveLength(lab.counts.serie);
  const episodes = await browser.listEpisodesBySeries(provider, series[0] ?? { xtreamId: 0 });
  expect(episodes.length).toBeGreaterThan(0);
  expect(requestedActions()).toEqual([
    'get_live_categories',
    'get_live_streams',
    'get_vod_categories',
    'get_vod_streams',
    'get_series_categories',
    'get_series',
    'get_series_info',
  ]);
});

test('asks for one category only, and puts its items into the given playlist', async () => {
  const browser = createXtreamRemoteCatalogBrowser();
  const [playlist] = await browser.listPlaylists(provider, 'movie');
  if (!playlist) throw new Error('The lab has no films.');
  const films = await browser.listAssetsByPlaylist(provider, { ...playlist, id: 'mine' });
  expect(films.length).toBeGreaterThan(0);
  expect(films.length).toBeLessThan(lab.counts.movie);
  expect(new Set(films.map(({ playlistId }) => playlistId))).toEqual(new Set(['mine']));
  expect(requestedActions()).toEqual(['get_vod_categories', 'get_vod_streams']);
});

test.each([
  ['a refused login', { kind: 'refused' }, 'bad_response'],
  ['an HTTP failure', { kind: 'status', value: 500 }, 'bad_response'],
  ['a complaint with status 200', { kind: 'says' }, 'bad_response'],
  ['half an answer', { kind: 'cut' }, 'unreadable_data'],
  ['a web page', { kind: 'page' }, 'unreadable_data'],
  ['a silent server', { kind: 'silent' }, 'network'],
] as const)('fails with %s, and asks again the next time', async (_, fault, code) => {
  const browser = createXtreamRemoteCatalogBrowser({ timeoutMs: fault.kind === 'silent' ? 300 : 30_000 });
  lab.faults.set(fault);
  const failures = await Promise.allSettled([
    browser.listSeriesByProvider(provider),
    browser.listSeriesByProvider(provider),
  ]);
  for (const failure of failures) {
    expect(failure).toMatchObject({ reason: { name: 'XtreamBrowseError', code } });
  }
  expect(requestedActions()).toEqual(['get_series_categories']);

  lab.faults.clear();
  const patient = fault.kind === 'silent' ? createXtreamRemoteCatalogBrowser() : browser;
  expect(await patient.listSeriesByProvider(provider)).toHaveLength(lab.counts.serie);
});

test('an old request that fails leaves the newer one cached', async () => {
  const answers: ((response: Response) => void)[] = [];
  const browser = createXtreamRemoteCatalogBrowser({
    fetchImpl: () => new Promise((resolve) => answers.push(resolve)),
  });
  const old = browser.listPlaylists(provider, 'live');
  void browser.clearCache({ providerId: provider.id });
  const recent = browser.listPlaylists(provider, 'live');
  answers[0]?.(new Response('', { status: 500 }));
  await expect(old).rejects.toMatchObject({ code: 'bad_response' });
  answers[1]?.(Response.json([{ category_id: 1 }]));
  expect(await recent).toHaveLength(1);
  expect(await browser.listPlaylists(provider, 'live')).toHaveLength(1);
  expect(answers).toHaveLength(2);
});

test('refuses playlist providers before any request', async () => {
  const browser = createXtreamRemoteCatalogBrowser();
  await expect(browser.listPlaylists({ ...provider, isXtream: false }, 'live')).rejects.toMatchObject({
    code: 'unsupported_provider',
  });
  expect(lab.requests).toEqual([]);
});
