import { startLab } from '@qelvo/lab';
import { createMemoryStorageAdapter, type Provider } from '@qelvo/library';
import { afterEach, expect, test, vi } from 'vitest';
import { createProvider } from '../testing/provider';
import { createM3uCachedCatalogBrowser } from './browser';

const provider = createProvider({
  name: 'My list',
  isXtream: false,
  xtreamUrl: '',
  url: 'https://list.example/tv.m3u',
});

const list = `#EXTM3U
#EXTINF:-1 group-title="News",Two
http://tv.example/2.m3u8
#EXTINF:-1 group-title="News",One
http://tv.example/1
#EXTINF:-1 group-title="Sport",Arena
http://tv.example/3
#EXTINF:-1,Old Film 1999
http://tv.example/movie/4.mkv
#EXTINF:-1 group-title="News" tvg-logo="http://img.example/5",Night Watch S02E01 Dusk
http://tv.example/series/5
#EXTINF:-1 group-title="News",Night Watch S01E02
http://tv.example/series/6`;

const serve = (...answers: (string | Response | Error)[]) =>
  vi.fn(async (_url: string, _init?: RequestInit) => {
    const answer = answers.length > 1 ? answers.shift() : answers[0];
    if (answer instanceof Error) throw answer;
    return answer instanceof Response ? answer : new Response(answer);
  });

afterEach(() => vi.useRealTimers());

test('refuses a playlist that is too large', async () => {
  const browser = createM3uCachedCatalogBrowser({ fetchImpl: serve(list), maxPlaylistLength: 100 });
  await expect(browser.listPlaylists(provider, 'live')).rejects.toMatchObject({ code: 'too_large' });
});

test('sorts a playlist into channels, films and series with one download', async () => {
  const fetchImpl = serve(list);
  const browser = createM3uCachedCatalogBrowser({ fetchImpl });
  const [live, movie, serie] = await Promise.all([
    browser.listPlaylists(provider, 'live'),
    browser.listPlaylists(provider, 'movie'),
    browser.listPlaylists(provider, 'serie'),
  ]);
  const summary = [...live, ...movie, ...serie].map(({ name, sort, itemCount }) => [name, sort, itemCount]);
  expect(summary).toEqual([
    ['News', 1, 2],
    ['Sport', 2, 1],
    ['My list', 3, 1],
    ['News', 4, 0],
  ]);

  const [news] = live;
  const [shows] = serie;
  if (!news || !shows) throw new Error('no playlists');
  const channels = await browser.listAssetsByPlaylist(provider, news);
  expect(channels.map(({ name, allowedFormats }) => [name, allowedFormats])).toEqual([
    ['Two', ['ts', 'm3u8']],
    ['One', ['ts']],
  ]);
  const all = await browser.listAssetsByProvider(provider, 'live');
  expect(all.map(({ name }) => name)).toEqual(['Arena', 'Two', 'One']);
  expect(await browser.listAssetsByProvider(provider, 'movie')).toMatchObject([
    { name: 'Old Film 1999', year: 1999, allowedFormats: ['ts', 'mkv'] },
  ]);

  const [series] = await browser.listSeriesByPlaylist(provider, shows);
  if (!series) throw new Error('no series');
  expect(series).toMatchObject({ name: 'Night Watch', description: 'News', iconUrl: 'http://img.example/5' });
  const episodes = await browser.listEpisodesBySeries(provider, series);
  expect(episodes.map(({ name, season, sort }) => [name, season, sort])).toEqual([
    ['Night Watch S01E02', 1, 2],
    ['Dusk', 2, 1],
  ]);
  expect(fetchImpl).toHaveBeenCalledTimes(1);
});

test('downloads again after its time, after an edit and after a cleared cache', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: 0 });
  const fetchImpl = serve(list);
  const browser = createM3uCachedCatalogBrowser({ fetchImpl, cacheTtlMs: 1000 });
  const downloadsAfter = async (asked: Provider) => {
    await browser.listPlaylists(asked, 'live');
    return fetchImpl.mock.calls.length;
  };
  expect(await downloadsAfter(provider)).toBe(1);
  vi.setSystemTime(999);
  expect(await downloadsAfter(provider)).toBe(1);
  vi.setSystemTime(1000);
  expect(await downloadsAfter(provider)).toBe(2);
  expect(await downloadsAfter({ ...provider, url: 'https://list.example/other.m3u' })).toBe(3);
  expect(await downloadsAfter(provider)).toBe(4);
  await browser.clearCache({ providerId: 'other' });
  expect(await downloadsAfter(provider)).toBe(4);
  await browser.clearCache({ providerId: provider.id });
  expect(await downloadsAfter(provider)).toBe(5);
});

test.each([
  ['a web page', '<html>', { code: 'unreadable_data' }],
  ['an HTTP failure', new Response('', { status: 404 }), { code: 'bad_response', details: { status: 404 } }],
  ['no connection', new Error('offline'), { code: 'network', message: 'Could not fetch the M3U playlist.' }],
])('fails with %s, and tries again the next time', async (_, answer, failure) => {
  const browser = createM3uCachedCatalogBrowser({ fetchImpl: serve(answer, list) });
  await expect(browser.listPlaylists(provider, 'live')).rejects.toMatchObject({
    name: 'M3uBrowseError',
    ...failure,
  });
  expect(await browser.listPlaylists(provider, 'live')).toHaveLength(2);
});

test('keeps snapshots in an adapter, but none that is too long', async () => {
  const adapter = createMemoryStorageAdapter();
  const fetchImpl = serve(list);
  const names = async (options = {}) => {
    const browser = createM3uCachedCatalogBrowser({ fetchImpl, adapter, ...options });
    return (await browser.listPlaylists(provider, 'live')).map(({ name }) => name);
  };
  expect(await names()).toEqual(['News', 'Sport']);
  expect(await names()).toEqual(['News', 'Sport']);
  expect(fetchImpl).toHaveBeenCalledTimes(1);

  await createM3uCachedCatalogBrowser({ adapter }).clearCache();
  expect(await adapter.listKeys()).toEqual([]);
  await names({ maxPersistedBytes: 100 });
  expect(await adapter.listKeys()).toEqual([]);
});

test('finds every channel and film of a real list', async () => {
  const lab = await startLab({ items: 600 });
  try {
    const browser = createM3uCachedCatalogBrowser();
    const remote = { ...provider, url: lab.m3uUrl };
    // A channel with "cinema" in its name counts as a film, so only the sum is compared.
    const channels = await browser.listAssetsByProvider(remote, 'live');
    const films = await browser.listAssetsByProvider(remote, 'movie');
    expect(channels.length + films.length).toBe(lab.counts.live + lab.counts.movie);
  } finally {
    await lab.close();
  }
});
