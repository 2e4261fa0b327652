/*
 * Runs the library on an in-memory IndexedDB and checks that reads stay correct while rows change.
 * The main helper compares searches by name with a plain filter over the listed rows, after each
 * of a series of writes. Other tests cover rows stored without a copy of their names, paging by
 * offset after changes, and a removal during a search. Each test makes its own factory, so they
 * share no data although the database name is the same.
 */
import 'fake-indexeddb/auto';
import { IDBFactory } from 'fake-indexeddb';
import { expect, it } from 'vitest';
import { createJsonLibraryDatabase } from '../createLibrary';
import type { LibraryDatabase, LibraryPageOptions } from '../database';
import { matchesContainsQuery } from '../filtering';
import { openDatabase, runTransaction } from '../indexedDb';
import { createMemoryStorageAdapter } from '../storage/memoryAdapter';
import { createAsset } from '../testing/records';
import { toAssetRow } from './rows';
import { objectStoreSchemaVersion, upgradeLibrary } from './schema';

const name = 'library';

const openLibrary = (factory: IDBFactory) =>
  createJsonLibraryDatabase({
    adapter: { ...createMemoryStorageAdapter(), kind: 'object-database' },
    objectDatabaseFactory: factory,
    objectDatabaseName: name,
  });

/**
 * 'ne' and 'ws' stand side by side on purpose: joined to one text they contain 'news', but neither
 * name does, so a search must not return them.
 */
const names = ['News', 'news 2', 'Sport', 'Éclair NEWS', 'Новости news', 'ne', 'ws', '', 'New\ns'];

/**
 * In each field, many of these assets have the same value, so the next field of an index must decide their
 * order.
 */
const createAssets = (from: number, count: number, shift = 0) =>
  Array.from({ length: count }, (_, offset) => {
    // For 203, the name is 'ne' (203 % 9 = 5), `sort` is 0, `addedAt` is 3, the playlist is 'list'
    // and the type 'live'. A `shift` of 1 changes only the name, to 'ws', which renames an asset
    // that is already stored.
    const number = from + offset;
    return createAsset({
      id: `a${number}`,
      name: names[(number + shift) % names.length] ?? '',
      sort: number % 7,
      addedAt: number % 5 ? number % 4 : null,
      playlistId: number % 8 ? `list${number % 2 ? '' : '2'}` : null,
      type: number % 11 ? 'live' : 'movie',
    });
  });

const idsOf = (records: readonly { readonly id: string }[]) => records.map(({ id }) => id);

/**
 * Searches read a copy of the names. This function checks that they find the same assets as a filter over all
 * rows.
 */
async function expectNamesOfRows({ assets }: LibraryDatabase) {
  const sortOptions = [null, 'name-asc', 'name-desc', 'added-asc', 'added-desc'] as const;
  const reads = [
    ...sortOptions.map(
      (sortOption) => (options: LibraryPageOptions) =>
        assets.listByPlaylist('list', { ...options, sortOption }),
    ),
    ({ query = '', ...page }: LibraryPageOptions) => assets.search(query, page),
    ({ query = '', ...page }: LibraryPageOptions) => assets.search(query, { ...page, type: 'movie' }),
  ];
  const query = 'news';
  for (const read of reads) {
    // The list is read without a query and filtered here, so the expected ids and their order
    // don't depend on the copy of the names.
    const expected = idsOf((await read({})).filter((asset) => matchesContainsQuery(asset, query)));
    expect(idsOf(await read({ query }))).toEqual(expected);
    // Offset and limit count matches and not rows: 3 and 20 stand for the matches at positions 3
    // to 22.
    expect(idsOf(await read({ query, offset: 3, limit: 20 }))).toEqual(expected.slice(3, 23));
  }
  const listed = await assets.listByPlaylist('list', { query });
  expect(await assets.countByPlaylist('list', 'live', { query })).toBe(
    listed.filter(({ type }) => type === 'live').length,
  );
}

it('finds what the rows hold after every kind of write', { timeout: 60_000 }, async () => {
  const library = openLibrary(new IDBFactory());
  const { assets, libraryStore } = library;
  // These run in order on one library, and each builds on the rows left by the one before. The
  // first stores 520 assets, more than fit on one page of names. The second adds ids that sort
  // before them and renames 20 of them.
  const writes = [
    () => assets.upsertMany(createAssets(200, 520)),
    () => assets.upsertMany([...createAssets(100, 30), ...createAssets(450, 20, 1)]),
    () => assets.removeMany(['a100', 'a207', 'a711', 'unknown']),
    () => assets.remove('a216'),
    () => libraryStore.deleteAssetsForPlaylist('list2', 'movie'),
    () =>
      libraryStore.replaceAssetsForProviderAndType('p1', 'live', createAssets(300, 9, 2), {
        after: 'a299',
        upTo: 'a340',
      }),
    async () => library.importSnapshot({ ...(await library.exportSnapshot()), assets: createAssets(0, 70) }),
    () => libraryStore.clearProviderData('p1'),
  ];
  for (const write of writes) {
    // Checking after each write shows which one made the names differ from the rows.
    await write();
    await expectNamesOfRows(library);
  }
});

it('searches rows that were stored without their names, before and after the next write', async () => {
  const factory = new IDBFactory();
  const database = await openDatabase({ factory, name, version: objectStoreSchemaVersion }, upgradeLibrary);
  // Puts the rows directly into the store, so no pages of names are written for them.
  await runTransaction(database, ['assets'], 'readwrite', async (transaction) => {
    for (const asset of createAssets(0, 60)) transaction.objectStore('assets').put(toAssetRow(asset));
  });
  const library = openLibrary(factory);
  await expectNamesOfRows(library);
  // A single new asset is enough: before the write, the pages are made from the 60 rows already
  // there.
  await library.assets.upsertMany(createAssets(60, 1));
  await expectNamesOfRows(library);
});

it('counts an offset anew when rows came or went since the page before', async () => {
  const { assets } = openLibrary(new IDBFactory());
  await assets.upsertMany(['b', 'c', 'd', 'e', 'f', 'g'].map((id) => createAsset({ id })));
  const page = async (offset: number) =>
    idsOf(await assets.listByPlaylist('list', { offset, limit: 2 })).join('');
  // The calls run one after the other. Offset 2 continues where the first page ended, 5 skips a
  // row, and 1 and 0 go back.
  expect([await page(0), await page(2), await page(5), await page(1), await page(0)]).toEqual([
    'bc',
    'de',
    'g',
    'cd',
    'bc',
  ]);
  // 'a' moves the other rows back by one, so offset 2 now starts at 'c'. A bookmark from before
  // the write would lead to 'de'.
  await assets.upsert(createAsset({ id: 'a' }));
  expect(await page(2)).toBe('cd');
  // The rows are now a, c, d, e, f and g, so offset 4 starts at 'f'. An old bookmark after 'd'
  // would give 'ef'.
  await assets.remove('b');
  expect(await page(4)).toBe('fg');
});

it('finds no row that was deleted while the search waited for another', async () => {
  const { assets } = openLibrary(new IDBFactory());
  await assets.upsertMany(['a', 'b'].map((id) => createAsset({ id, name: 'News' })));
  // The three calls start without waiting for one another. The first search still returns both
  // assets, while the second must leave out 'a' without failing or returning a gap.
  const [first, second] = await Promise.all([
    assets.search('new'),
    assets.search('news'),
    assets.remove('a'),
  ]);
  expect([idsOf(first), idsOf(second)]).toEqual([['a', 'b'], ['b']]);
});
