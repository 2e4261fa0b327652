/*
 * Tests the search object against a library in memory and a catalogue whose channel searches the
 * test answers by hand. Fake timers control both the delay before a search and the age of cached
 * results. A test asks, lets time pass, settles an entry of `asked`, and then reads the store, so
 * it can look at the state between the library's answer and the catalogue's.
 */
import type { CatalogItem } from '@qelvo/catalog';
import { createJsonLibraryDatabase, createMemoryStorageAdapter } from '@qelvo/library';
import { createAsset, createProvider } from '@qelvo/library/testing';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createSearch } from './createSearch';

const channel = (id: string) => createAsset({ id });
/**
 * The async variant also lets promise callbacks run between timers, which the search depends on.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

async function setUp() {
  const library = createJsonLibraryDatabase({ adapter: createMemoryStorageAdapter() });
  await library.providers.upsert(createProvider({ id: 'p1', isActive: true }));
  await library.assets.upsertMany([createAsset({ id: 'news 2', playlistId: null }), channel('sport')]);
  /** The searches for channels, which the test answers by hand. */
  const asked: { limit: number; resolve(hits: CatalogItem[]): void; reject(error: Error): void }[] = [];
  const search = createSearch({
    library,
    catalog: {
      ensureProviderPlaylistsImported: async () => {},
      // Only channel searches stay open. The other types answer with nothing at once, so
      // `isLoading` depends on the channels alone.
      searchProviderCatalog: (_, { type, limit }) =>
        new Promise((resolve, reject) =>
          type === 'live' ? asked.push({ limit, resolve, reject }) : resolve([]),
        ),
    },
  });
  // Waits exactly the 300 ms of the search delay, so the search has started when this returns.
  async function ask(query: string) {
    search.ask(query, 2);
    await pass(300);
  }
  async function read() {
    // Gives the callbacks of an answer that was just settled a chance to reach the store.
    await pass(0);
    const { results, isLoading } = search.state.get();
    return { ids: results?.liveChannels.map(({ id }) => id), isLoading };
  }
  return { library, search, asked, ask, read };
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test("the library's hits come at once, and the catalogue's join behind them", async () => {
  const { search, asked, ask, read } = await setUp();
  // "n" waits for 299 ms, one too few to start. The next query cancels it, so the catalogue is
  // asked once, with a limit of 3: the preview limit of 2 plus one.
  search.ask('n', 2);
  await pass(299);
  await ask('news');
  expect(await read()).toEqual({ ids: ['news 2'], isLoading: true });
  expect(asked.map(({ limit }) => limit)).toEqual([3]);

  // Of these four, "news 2" is already shown and keeps its first place, but takes its playlist
  // from the catalogue's record. "news 4" falls outside the limit of 3.
  asked[0]?.resolve(['news 1', 'news 3', 'news 4', 'news 2'].map(channel));
  expect(await read()).toEqual({ ids: ['news 2', 'news 1', 'news 3'], isLoading: false });
  expect(search.state.get().results?.liveChannels[0]?.playlistId).toBe('list');
});

test('a title in several lists is found once, and does not take the place of others', async () => {
  const { library, asked, ask, read } = await setUp();
  const id = 'xtream:p1:live:asset:7';
  // Four records of one title would fill the limit of 3 if they were counted before the duplicates
  // are removed, and "tidings" would be lost.
  const records = [id, `${id}:2`, `${id}:3`, `${id}:4`].map((each) =>
    createAsset({ id: each, name: 'Tide' }),
  );
  await library.assets.upsertMany([...records, createAsset({ id: 'tidings', sort: 2 })]);
  await ask('tid');
  asked[0]?.resolve([createAsset({ id: `${id}:4` }), channel('tidal')]);
  expect(await read()).toEqual({ ids: [id, 'tidings', 'tidal'], isLoading: false });
});

test("a failed catalogue leaves the library's hits, and is asked again", async () => {
  const warning = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { asked, ask, read } = await setUp();
  await ask('news');
  asked[0]?.reject(new Error('No answer.'));
  expect(await read()).toEqual({ ids: ['news 2'], isLoading: false });
  expect(warning).toHaveBeenCalledOnce();
  // The query is the same and far less than 2500 ms has passed, so a second request proves that
  // the failed search wasn't cached.
  await ask('news');
  expect(asked).toHaveLength(2);
});

test('an outdated answer is neither shown nor kept', async () => {
  const { asked, ask, read } = await setUp();
  await ask('news');
  await ask('sport');
  asked[0]?.resolve([channel('news 1')]);
  expect(await read()).toEqual({ ids: ['sport'], isLoading: true });
  // Had the late answer been kept, this would be served from the cache and `isLoading` would be
  // false.
  await ask('news');
  expect(await read()).toEqual({ ids: ['news 2'], isLoading: true });
  await ask('');
  expect(await read()).toEqual({ ids: undefined, isLoading: false });
});

test('expanding asks for 100 hits; collapsing soon after asks nothing', async () => {
  const { search, asked, ask } = await setUp();
  await ask('news');
  asked[0]?.resolve([]);
  await pass(0);
  // Collapsing returns to the first request, whose results are about 600 ms old by then and still
  // cached. That is why only 3 and 100 are asked for.
  for (const section of ['liveChannels', null] as const) {
    search.expand(section);
    await pass(300);
  }
  expect(asked.map(({ limit }) => limit)).toEqual([3, 100]);

  // The first results are now older than 2500 ms, so the same query goes to the catalogue a third
  // time.
  await pass(2500);
  await ask('news');
  expect(asked).toHaveLength(3);
  search.expand('liveChannels');
  await ask('sport');
  expect(search.state.get().expandedSection).toBeNull();
});
