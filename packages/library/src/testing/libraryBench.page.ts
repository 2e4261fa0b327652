import { createJsonLibraryDatabase } from '../createLibrary';
import type { LibraryDatabase, LibraryPageOptions } from '../database';
import { createObjectDatabaseStorageAdapter } from '../storage/objectDatabaseAdapter';
import { createAsset } from './records';

const providerId = crypto.randomUUID();
const pageSize = 18;
const buildPlaylistId = (number: number) => `xtream:${providerId}:live:playlist:${number}`;
/** The playlist that holds every fifth channel of the library. The other playlists hold 200 channels each. */
const longList = buildPlaylistId(0);

const createAssets = (count: number) =>
  Array.from({ length: count }, (_, position) =>
    createAsset({
      id: `xtream:${providerId}:live:asset:${position}`,
      name: `${position % 100 ? 'Channel' : 'World News'} ${position} HD`,
      sort: position + 1,
      addedAt: 1_700_000_000 + ((position * 7919) % 1_000_000),
      iconUrl: `http://panel.example/logos/${position}.png`,
      xmltvChannelId: `http://panel.example/player_api.php?action=get_short_epg&stream_id=${position}`,
      playlistId: position % 5 ? buildPlaylistId(1 + Math.floor(position / 250)) : longList,
      providerId,
    }),
  );

/** Opens the library as after a new start of the app: nothing is left in memory from earlier reads. */
async function openLibrary(size: number) {
  const library = createJsonLibraryDatabase({
    adapter: createObjectDatabaseStorageAdapter({ databaseName: `storage-${size}` }),
    objectDatabaseName: `library-${size}`,
  });
  await library.providers.count();
  return library;
}

type Step = (assets: LibraryDatabase['assets'], size: number) => Promise<unknown>;

const search =
  (query: string): Step =>
  (assets) =>
    assets.search(query, { limit: pageSize });
const readPage = (assets: LibraryDatabase['assets'], options: LibraryPageOptions) =>
  assets.listByPlaylist(longList, { ...options, limit: pageSize });
const filter =
  (query: string): Step =>
  (assets) =>
    Promise.all([readPage(assets, { query }), assets.countByPlaylist(longList, 'live', { query })]);
/** An offset near the end of `longList`, which holds a fifth of the library. */
const deepOffset = (size: number) => size * 0.19;

const cases: Readonly<Record<string, { readonly before?: Step; readonly timed: Step }>> = {
  'first search, no hit': { timed: search('nowhere') },
  'the same after one new row': {
    async before(assets, size) {
      await search('nowhere')(assets, size);
      await assets.upsert(createAsset({ id: crypto.randomUUID() }));
    },
    timed: search('nowhere'),
  },
  'first search, all are hits': { timed: search('h') },
  'its next letter': { before: search('h'), timed: search('hd') },
  'first filter in the long list, page and count': { timed: filter('news') },
  'its next letter, page and count': { before: filter('new'), timed: filter('news') },
  'first page of the long list': { timed: (assets) => readPage(assets, {}) },
  'next page near its end': {
    before: (assets, size) => readPage(assets, { offset: deepOffset(size) - pageSize }),
    timed: (assets, size) => readPage(assets, { offset: deepOffset(size) }),
  },
};

const median = (values: readonly number[]) =>
  values.toSorted((left, right) => left - right)[values.length >> 1] ?? 0;
const round = (value: number) => Math.round(value * 10) / 10;

/** Returns how many milliseconds each case takes in a small and in a large library. */
export default async function measureLibrary([small, large]: readonly [number, number]) {
  for (const size of [small, large]) await (await openLibrary(size)).assets.upsertMany(createAssets(size));

  const rows = [];
  for (const [work, { before, timed }] of Object.entries(cases)) {
    const measure = async (size: number) => {
      const { assets } = await openLibrary(size);
      await before?.(assets, size);
      const start = performance.now();
      await timed(assets, size);
      return performance.now() - start;
    };
    const smallTimes: number[] = [];
    const largeTimes: number[] = [];
    for (let turn = 0; turn < 9; turn += 1) {
      smallTimes.push(await measure(small));
      largeTimes.push(await measure(large));
    }
    const [smallMs, largeMs] = [median(smallTimes), median(largeTimes)];
    rows.push({
      work,
      [`${small} items`]: round(smallMs),
      [`${large} items`]: round(largeMs),
      ratio: round(largeMs / smallMs),
    });
  }
  return rows;
}
