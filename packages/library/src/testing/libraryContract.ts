import type { LibraryDatabase, LibrarySortOption } from '../database';
import { createLock } from '../locks';
import type { LibrarySnapshot } from '../records';
import { createAsset, createGuideEntry, createPlaylist, createProvider, createSeries } from './records';

/**
 * A test case that must give the same answer wherever the library is stored. `run` gets an empty library, and
 * returns plain data that a browser page can hand to the test.
 */
interface ContractCase {
  readonly name: string;
  readonly run: (library: LibraryDatabase) => Promise<unknown>;
  readonly expected: unknown;
}

const idsOf = (records: readonly { readonly id: string }[]) => records.map(({ id }) => id);

const listLocked = async (library: LibraryDatabase) => idsOf(await library.listLocks()).sort();

const storedIds = async (library: LibraryDatabase) => {
  const snapshot = await library.exportSnapshot();
  return Object.values(snapshot).flatMap(idsOf);
};

const sortOptions: readonly (LibrarySortOption | null)[] = [
  null,
  'name-asc',
  'name-desc',
  'added-asc',
  'added-desc',
];

/** Two providers with their records, and records that belong to neither provider. */
const twoProviders: LibrarySnapshot = {
  providers: [createProvider({ id: 'p1', isActive: true }), createProvider({ id: 'p2' })],
  playlists: [
    createPlaylist({ id: 'list' }),
    createPlaylist({ id: 'list2', providerId: 'p2', sort: 2 }),
    createPlaylist({ id: 'mine', providerId: null, isFavorite: true, sort: 3 }),
  ],
  assets: [
    createAsset({ id: 'channel', sort: 1 }),
    createAsset({ id: 'movie', type: 'movie', sort: 2 }),
    createAsset({ id: 'episode', type: 'serie', seriesId: 'series', playlistId: null, sort: 3 }),
    createAsset({ id: 'episode2', type: 'serie', seriesId: 'series2', playlistId: null, sort: 4 }),
    createAsset({ id: 'other', providerId: 'p2', playlistId: 'list2', sort: 5 }),
    createAsset({ id: 'copy', providerId: null, playlistId: 'mine', sort: 6 }),
  ],
  series: [
    createSeries({ id: 'series', sort: 1 }),
    createSeries({ id: 'series2', sort: 2 }),
    createSeries({ id: 'otherSeries', providerId: 'p2', playlistId: 'list2', sort: 3 }),
  ],
  guides: [createGuideEntry({ id: 'programme' })],
};

const changeTwoProviders =
  (change: (library: LibraryDatabase) => Promise<unknown>) => async (library: LibraryDatabase) => {
    await library.importSnapshot(twoProviders);
    const before = new Set(await storedIds(library));
    const answer = await change(library);
    const after = new Set(await storedIds(library));
    return {
      answer,
      removed: [...before].filter((id) => !after.has(id)),
      added: [...after].filter((id) => !before.has(id)),
    };
  };

const many = Array.from({ length: 1203 }, (_, position) =>
  createAsset({
    id: `a${position}`,
    name: position % 3 ? `Channel ${position}` : `News ${position}`,
    sort: 2000 - position,
  }),
);

export const libraryContract: readonly ContractCase[] = [
  {
    name: 'orders the items of a playlist',
    async run({ assets, series }) {
      const items = [
        { id: 'i1', name: 'b', addedAt: 100, sort: 3 },
        { id: 'i2', name: 'AB', addedAt: '2', sort: 2 },
        { id: 'i3', name: 'abc', addedAt: 0, sort: 2 },
        { id: 'i4', name: '', addedAt: null, sort: 1 },
        { id: 'i5', name: 'Äb', addedAt: null, sort: 1 },
      ];
      await assets.upsertMany([...items.map(createAsset), createAsset({ id: 'x', playlistId: 'another' })]);
      await series.upsertMany(items.map(createSeries));
      const read = async (list: typeof assets.listByPlaylist | typeof series.listByPlaylist) => {
        const lists = await Promise.all(sortOptions.map((sortOption) => list('list', { sortOption })));
        return lists.map((records) => idsOf(records).join(' '));
      };
      return [await read(assets.listByPlaylist), await read(series.listByPlaylist)];
    },
    expected: Array(2).fill([
      'i4 i5 i2 i3 i1',
      'i4 i2 i3 i1 i5',
      'i5 i1 i3 i2 i4',
      'i3 i2 i1 i4 i5',
      'i1 i2 i3 i4 i5',
    ]),
  },
  {
    name: 'pages through a long list, with and without a query',
    async run({ assets }) {
      await assets.upsertMany(many);
      const page = async (options: object) => idsOf(await assets.listByPlaylist('list', options)).join(' ');
      return [
        (await assets.listByPlaylist('list')).length,
        await page({ limit: 2 }),
        await page({ offset: 1100, limit: 2 }),
        await page({ offset: 1202 }),
        await page({ offset: 1203 }),
        await page({ offset: -5, limit: 1 }),
        await page({ limit: 0 }),
        await page({ query: 'NEWS', offset: 2, limit: 2 }),
        await page({ query: 'news', offset: 400 }),
        await page({ query: 'news', sortOption: 'name-asc', limit: 2 }),
        await assets.countByPlaylist('list', 'live'),
        await assets.countByPlaylist('list', 'live', { query: 'news' }),
        await assets.countByPlaylist('list', 'movie'),
        idsOf(await assets.search('news', { type: 'live', limit: 1 })),
        idsOf(await assets.search('news 1200', { type: 'live', limit: 2 })),
        idsOf(await assets.search('news', { type: 'live', offset: 1, limit: 1 })),
        idsOf(await assets.search('news', { type: 'movie' })),
        (await assets.search('')).length,
        (await assets.search('', { offset: 1200, limit: 2 })).length,
      ];
    },
    expected: [
      1203,
      'a1202 a1201',
      'a102 a101',
      'a0',
      '',
      'a1202',
      '',
      'a1194 a1191',
      'a0',
      'a0 a1002',
      1203,
      401,
      0,
      ['a1200'],
      ['a1200'],
      ['a1197'],
      [],
      1203,
      2,
    ],
  },
  {
    name: 'tells favourite, own and provider playlists apart',
    async run({ playlists }) {
      await playlists.upsertMany([
        createPlaylist({ id: 'category', name: 'Movie News', type: 'movie', sort: 4 }),
        createPlaylist({ id: 'category2', type: 'live', sort: 1 }),
        createPlaylist({ id: 'category3', type: 'serie', sort: 2 }),
        createPlaylist({ id: 'own', providerId: null, isFavorite: false, sort: 3 }),
        createPlaylist({ id: 'liked', name: 'World News', providerId: null, isFavorite: true, sort: 9 }),
        createPlaylist({ id: 'liked2', providerId: null, isFavorite: true, type: 'movie', sort: 8 }),
      ]);
      return [
        idsOf(await playlists.listFavorites()),
        idsOf(await playlists.listFavorites('live')),
        idsOf(await playlists.listFavorites(null, { query: ' news ' })),
        await playlists.countFavorites('movie'),
        idsOf(await playlists.listByProviderAndType(null)),
        idsOf(await playlists.listByProviderAndType('p1', [])),
        idsOf(await playlists.listByProviderAndType('p1', ['movie'])),
        idsOf(await playlists.listByProviderAndType('p1', ['movie', 'live'])),
        idsOf(
          await playlists.listByProviderAndType('p1', ['movie', 'serie', 'live'], { offset: 1, limit: 1 }),
        ),
        await playlists.countByProviderAndType('p1'),
        await playlists.countByProviderAndType('p1', 'movie', { query: 'news' }),
        idsOf(await playlists.search('news', { limit: 1 })),
        (await playlists.getById('category'))?.isFavorite ?? 'absent',
      ];
    },
    expected: [
      ['liked2', 'liked'],
      ['liked'],
      ['liked'],
      1,
      ['own', 'liked2', 'liked'],
      ['category2', 'category3', 'category'],
      ['category'],
      ['category2', 'category'],
      ['category3'],
      3,
      1,
      ['category'],
      'absent',
    ],
  },
  {
    name: 'lists the episodes of a series by season',
    async run({ assets }) {
      const episode = { type: 'serie', seriesId: 's', playlistId: null } as const;
      await assets.upsertMany([
        createAsset({ ...episode, id: 'e1', season: 1, sort: 1 }),
        createAsset({ ...episode, id: 'e2', season: null, sort: 2 }),
        createAsset({ ...episode, id: 'e3', season: 0, sort: 1 }),
        createAsset({ ...episode, id: 'e4', seriesId: 'another' }),
        createAsset({ ...episode, id: 'e5', type: 'movie' }),
      ]);
      return [
        idsOf(await assets.listEpisodesBySeries('s')),
        idsOf(await assets.listEpisodesBySeries('s', { offset: 1, limit: 1 })),
      ];
    },
    expected: [['e3', 'e2', 'e1'], ['e2']],
  },
  {
    name: 'finds assets and series by the beginning of their ids',
    async run({ assets, series }) {
      await assets.upsertMany(['7', '7:2', '7:31', '70', '8:2'].map((id) => createAsset({ id })));
      await series.upsertMany(['7:5', '8'].map((id) => createSeries({ id })));
      const found = [await assets.listByIdPrefix('7:'), await series.listByIdPrefix('7:')];
      return found.map((records) => idsOf(records).sort());
    },
    expected: [['7:2', '7:31'], ['7:5']],
  },
  {
    name: 'finds the one copy of a series in a playlist',
    async run({ series }) {
      await series.upsertMany([
        createSeries({ id: 'c1', sourceSeriesId: 's1' }),
        createSeries({ id: 'c2', sourceSeriesId: 's2' }),
        createSeries({ id: 'c3', sourceSeriesId: 's2' }),
      ]);
      const found = await Promise.all(
        ['s1', 's2', 's3'].map((id) => series.getByPlaylistAndSourceSeriesId('list', id)),
      );
      return found.map((each) => each?.id ?? null);
    },
    expected: ['c1', null, null],
  },
  {
    name: 'finds the items of one name in a playlist',
    async run({ assets, series }) {
      const items = [
        { id: 'i1', name: 'The Film' },
        { id: 'i2', name: 'the film' },
        { id: 'i3', name: 'The Film 2' },
        { id: 'i4', name: 'The Film', playlistId: 'another' },
      ];
      await assets.upsertMany(items.map(createAsset));
      await series.upsertMany(items.map(createSeries));
      const found = [assets, series].map((collection) => collection.listByName('list', 'THE FILM'));
      return (await Promise.all(found)).map((records) => idsOf(records));
    },
    expected: Array(2).fill(['i1', 'i2']),
  },
  {
    name: 'has at most one active provider after an activation',
    async run({ providers, libraryStore }) {
      await providers.upsertMany([
        createProvider({ id: 'p1', isActive: true }),
        createProvider({ id: 'p2', isActive: true }),
      ]);
      await libraryStore.activateProvider('p2');
      const active = await providers.getActive();
      await providers.setActive('nobody');
      return [active, await providers.getActive(), await providers.count()];
    },
    expected: [createProvider({ id: 'p2', isActive: true }), null, 2],
  },
  {
    name: 'replaces the guide of one channel',
    async run({ guides }) {
      await guides.replaceForChannel('channel', [createGuideEntry({ id: 'old' })]);
      await guides.replaceForChannel('channel2', [createGuideEntry({ id: 'kept', channelId: 'channel2' })]);
      await guides.replaceForChannel('channel', [
        createGuideEntry({ id: 'later', startAt: '2026-01-01T12:00:00.000Z' }),
        createGuideEntry({ id: 'sooner' }),
        createGuideEntry({ id: 'filed', channelId: 'channel2' }),
      ]);
      return [idsOf(await guides.listByChannel('channel')), idsOf(await guides.listByChannel('channel2'))];
    },
    expected: [
      ['sooner', 'later'],
      ['filed', 'kept'],
    ],
  },
  {
    name: "clears a provider's data and nothing else",
    run: changeTwoProviders(({ libraryStore }) => libraryStore.clearProviderData('p1')),
    expected: {
      removed: ['list', 'channel', 'movie', 'episode', 'episode2', 'series', 'series2'],
      added: [],
    },
  },
  {
    name: 'replaces the assets of a playlist, type by type',
    run: changeTwoProviders(({ libraryStore }) =>
      libraryStore.replaceAssetsForPlaylist('list', 'live', [createAsset({ id: 'new' })]),
    ),
    expected: { removed: ['channel'], added: ['new'] },
  },
  {
    name: "replaces a provider's assets of one type",
    run: changeTwoProviders(async ({ assets, libraryStore }) => {
      await libraryStore.replaceAssetsForProviderAndType('p1', 'serie', [
        createAsset({ id: 'episode', type: 'serie', seriesId: 'series', name: 'Renamed' }),
      ]);
      return (await assets.getById('episode'))?.name;
    }),
    expected: { answer: 'Renamed', removed: ['episode2'], added: [] },
  },
  {
    name: "replaces a provider's series, and the episodes of those that go",
    run: changeTwoProviders(({ libraryStore }) =>
      libraryStore.replaceSeriesForProvider('p1', [
        createSeries({ id: 'series' }),
        createSeries({ id: 'new' }),
      ]),
    ),
    expected: { answer: ['series2'], removed: ['episode2', 'series2'], added: ['new'] },
  },
  {
    name: 'removes the copies, which belong to no provider',
    run: changeTwoProviders(async ({ series, assets, libraryStore }) => {
      const copy = { providerId: null, playlistId: 'mine' };
      await series.upsert(createSeries({ ...copy, id: 'seriesCopy' }));
      await assets.upsert(createAsset({ ...copy, id: 'episodeCopy', type: 'serie', seriesId: 'seriesCopy' }));
      await libraryStore.replaceAssetsForProviderAndType(null, 'live', []);
      return libraryStore.replaceSeriesForProvider(null, []);
    }),
    expected: { answer: ['seriesCopy'], removed: ['copy'], added: [] },
  },
  {
    name: "replaces a part of a provider's assets and series",
    run: changeTwoProviders(async ({ libraryStore }) => {
      await libraryStore.replaceAssetsForProviderAndType('p1', 'serie', [], { after: 'episode', upTo: null });
      return libraryStore.replaceSeriesForProvider('p1', [], { after: null, upTo: 'series' });
    }),
    expected: { answer: ['series'], removed: ['episode', 'episode2', 'series'], added: [] },
  },
  {
    name: 'replaces a long part up to an id that is stored',
    async run({ assets, libraryStore }) {
      // The replaced part has 500 assets, which is as many as `readChunks` reads at once.
      await assets.upsertMany(many.slice(0, 501));
      await libraryStore.replaceAssetsForProviderAndType('p1', 'live', [], { after: 'a0', upTo: 'a99' });
      return idsOf(await assets.search(''));
    },
    expected: ['a0'],
  },
  {
    name: 'replaces the series of a playlist and leaves the episodes',
    run: changeTwoProviders(({ libraryStore }) =>
      libraryStore.replaceSeriesForPlaylist('list', [createSeries({ id: 'series' })]),
    ),
    expected: { removed: ['series2'], added: [] },
  },
  {
    name: 'deletes a playlist with all that lies in it',
    run: changeTwoProviders(({ libraryStore }) => libraryStore.deletePlaylistWithItems('list')),
    expected: {
      answer: ['series', 'series2'],
      removed: ['list', 'channel', 'movie', 'episode', 'episode2', 'series', 'series2'],
      added: [],
    },
  },
  {
    name: 'deletes episodes, series and assets of a playlist separately',
    async run(library) {
      const removedBy = async (change: (library: LibraryDatabase) => Promise<unknown>) =>
        (await changeTwoProviders(change)(library)).removed;
      return [
        await removedBy(({ libraryStore }) => libraryStore.deleteEpisodesForSeriesInPlaylist('list')),
        await removedBy(({ libraryStore }) => libraryStore.deleteSeriesForPlaylist('list')),
        await removedBy(({ libraryStore }) => libraryStore.deleteAssetsForPlaylist('list', 'movie')),
        await removedBy(({ providers }) => providers.remove('p1')),
        await removedBy(({ assets }) => assets.removeMany(['movie', 'gone', 'copy'])),
        await removedBy(({ series }) => series.removeMany(['series2'])),
      ];
    },
    expected: [
      ['episode', 'episode2'],
      ['series', 'series2'],
      ['movie'],
      ['p1'],
      ['movie', 'copy'],
      ['series2'],
    ],
  },
  {
    name: 'knows the locks of records that are gone, until they come back unlocked',
    async run(library) {
      const { playlists, assets, libraryStore } = library;
      await playlists.upsert(createPlaylist({ id: 'list', isProtected: true }));
      await assets.upsertMany([
        createAsset({ id: 'a1', isProtected: true }),
        createAsset({ id: 'a2', isProtected: true }),
        createAsset({ id: 'a3' }),
      ]);
      await assets.upsert(createAsset({ id: 'a2' }));
      await libraryStore.clearProviderData('p1');
      const locked = await listLocked(library);
      await assets.upsert(createAsset({ id: 'a1' }));
      return [locked, await listLocked(library)];
    },
    expected: [['a1', 'list'], ['list']],
  },
  {
    name: 'stores what a provider sends with the locks of that moment',
    async run(library) {
      const { playlists, assets, series, libraryStore } = library;
      const sent = {
        playlists: [createPlaylist({ id: 'list' })],
        assets: [createAsset({ id: 'freed', isProtected: true }), createAsset({ id: 'locked' })],
        series: [createSeries({ id: 'show' })],
      };
      await playlists.upsert(createPlaylist({ id: 'list', isProtected: true }));
      await assets.upsert(createAsset({ id: 'locked', isProtected: true }));
      await series.upsert(createSeries({ id: 'show', isProtected: true }));
      await libraryStore.upsertPlaylists(sent.playlists);
      await libraryStore.replaceAssetsForProviderAndType('p1', 'live', sent.assets);
      await libraryStore.replaceSeriesForProvider('p1', sent.series);
      const { isProtected } = (await assets.getById('locked')) ?? {};
      return [isProtected, await listLocked(library)];
    },
    expected: [true, ['list', 'locked', 'show']],
  },
  {
    name: 'keeps locks through a new snapshot, until they are forgotten',
    async run(library) {
      await library.assets.upsert(createAsset({ id: 'a1', isProtected: true }));
      await library.changeLocks((locks) => [...locks, createLock({ id: 'coming' })]);
      await library.importSnapshot(null);
      const kept = await listLocked(library);
      await library.changeLocks(() => []);
      return [kept, await listLocked(library)];
    },
    expected: [['a1', 'coming'], []],
  },
  {
    name: 'gives back a snapshot as it was taken, and is emptied by none',
    async run(library) {
      await library.importSnapshot(twoProviders);
      const snapshot = await library.exportSnapshot();
      await library.importSnapshot(snapshot);
      const again = await library.exportSnapshot();
      await library.importSnapshot(null);
      return [again, await library.exportSnapshot()];
    },
    expected: [twoProviders, { providers: [], playlists: [], assets: [], series: [], guides: [] }],
  },
  {
    name: 'keeps the library when a snapshot lacks a list',
    async run(library) {
      await library.importSnapshot(twoProviders);
      const { guides: _, ...incomplete } = twoProviders;
      const outcome = await library.importSnapshot(incomplete as LibrarySnapshot).catch(() => 'refused');
      return [outcome, (await storedIds(library)).length];
    },
    expected: ['refused', 15],
  },
  {
    name: 'searches the names as they are now',
    async run({ assets }) {
      await assets.upsertMany([
        createAsset({ id: 'a1', name: 'News' }),
        createAsset({ id: 'a2', name: 'Sport' }),
      ]);
      const search = async () => idsOf(await assets.search('news', { limit: 5 }));
      const before = search();
      const write = assets.upsertMany([
        createAsset({ id: 'a1', name: 'Films' }),
        createAsset({ id: 'a2', name: 'Sport News' }),
      ]);
      const answers = [await before, await search()];
      await write;
      await assets.remove('a2');
      return [...answers, await search()];
    },
    expected: [['a1'], ['a2'], []],
  },
  {
    name: 'lets a read see every write called before it, and writes run in call order',
    async run({ assets }) {
      const first = assets.upsertMany(many);
      const second = assets.upsert(createAsset({ id: 'a7', name: 'Renamed' }));
      const seen = assets.getById('a7');
      const removed = assets.deleteForPlaylist('list', 'live');
      await Promise.all([first, second, removed]);
      return [(await seen)?.name, await assets.getById('a7')];
    },
    expected: ['Renamed', null],
  },
];
