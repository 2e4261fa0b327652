import { expect, it, vi } from 'vitest';
import { createJsonLibraryDatabase } from '../createLibrary';
import type { LibrarySnapshot } from '../records';
import { createMemoryStorageAdapter } from '../storage/memoryAdapter';
import { createAsset, createPlaylist, createProvider, createSeries } from '../testing/records';
import { createLibraryWrites } from './libraryWrites';

async function setUp(records: Partial<LibrarySnapshot>) {
  const library = createJsonLibraryDatabase({ adapter: createMemoryStorageAdapter() });
  await library.importSnapshot({
    providers: [createProvider({ id: 'p1' })],
    playlists: [createPlaylist({ id: 'list' })],
    assets: [],
    series: [],
    guides: [],
    ...records,
  });
  const catalog = { ensurePlaylistItems: vi.fn(), waitForPlaylistItemsPersistence: vi.fn() };
  const list = (playlistId = 'list') => library.assets.listByPlaylist(playlistId);
  return { library, catalog, list, writes: createLibraryWrites({ library, getCatalog: () => catalog }) };
}

const numbered = (numbers: readonly number[]) =>
  numbers.map((sort, index) => createAsset({ id: 'abcde'.charAt(index), sort }));

it.each([
  ['the whole list', [10, 20, 30], 'bca', 'b1 c2 a3'],
  ['the first page', [10, 20, 30, 40], 'ba', 'b1 a2 c30 d40'],
  ['the first page, with others among the low numbers', [0, 1, 2, 3], 'ba', 'b0 a1 c2 d3'],
  ['the first page of equal numbers', [0, 0, 0, 0], 'ba', 'b1 a2 c3 d4'],
  ['the matches of a search', [10, 20, 30, 40, 50], 'dab', 'd10 a20 c30 b40 e50'],
  ['matches that share a number with a hidden item', [1, 5, 5, 9], 'db', 'a1 d2 c3 b4'],
  ['a list of which one item is gone', [10, 20, 30], 'bxa', 'b10 a20 c30'],
])('orders %s', async (_, numbers, shown, expected) => {
  const { writes, list } = await setUp({ assets: numbered(numbers) });
  await writes.orderItems('list', [...shown]);
  expect((await list()).map(({ id, sort }) => id + sort).join(' ')).toBe(expected);
});

it('puts the items first that were shown in another order', async () => {
  const { writes, list } = await setUp({ assets: numbered([1, 2, 3, 4]) });
  await writes.putItemsFirst('list', [...'dxb']);
  expect((await list()).map(({ id }) => id).join('')).toBe('dbac');
});

it("edits only after the playlist's first write, and one edit never undoes another", async () => {
  const { writes, library, catalog, list } = await setUp({});
  let endFirstWrite = () => {};
  catalog.waitForPlaylistItemsPersistence.mockReturnValue(
    new Promise<void>((resolve) => {
      endFirstWrite = resolve;
    }),
  );
  const edits = Promise.all([
    writes.lockItems('list', ['a'], true),
    writes.removeItems('list', ['b']),
    writes.patchItems('list', ['a', 'b'], (stored) => ({ ...stored, tmdbId: 7 })),
    writes.orderItems('list', ['c', 'a']),
  ]);
  await vi.waitFor(() => expect(catalog.waitForPlaylistItemsPersistence).toHaveBeenCalledTimes(4));
  await library.assets.upsertMany(numbered([1, 2, 3]));
  endFirstWrite();
  await edits;
  expect(await list()).toMatchObject([{ id: 'c' }, { id: 'a', isProtected: true, tmdbId: 7 }]);
});

it('locks a playlist at once, but unlocks it only after its first write', async () => {
  const { writes, library, catalog, list } = await setUp({});
  const storeLocked = () => library.assets.upsert(createAsset({ id: 'a', isProtected: true }));
  catalog.waitForPlaylistItemsPersistence.mockImplementation(storeLocked);
  await writes.lockPlaylists(['list'], true);
  expect(await library.playlists.getById('list')).toMatchObject({ isProtected: true });
  expect(catalog.waitForPlaylistItemsPersistence).not.toHaveBeenCalled();
  await writes.lockPlaylists(['list'], false);
  expect(await list()).toMatchObject([{ isProtected: false }]);
});

it('locks a title in all its playlists, and tells who shows them', async () => {
  const inLists = ['list', 'other'].map((playlistId, index) =>
    createSeries({ id: `xtream:p1:serie:series:7:${index}`, playlistId }),
  );
  const { writes, library } = await setUp({ series: inLists });
  const written = vi.fn();
  writes.onWritten(written);
  await writes.lockItems('list', ['xtream:p1:serie:series:7:0'], true);
  expect(await library.series.list()).toEqual(inLists.map((show) => ({ ...show, isProtected: true })));
  expect(written).toHaveBeenCalledWith('other');
});

it('copies a batch in the given order, and fails when nothing of it is stored', async () => {
  const { writes, list } = await setUp({ assets: numbered([1, 2, 3]) });
  const written = vi.fn();
  writes.onWritten(written);
  await writes.copyItems('list', ['c', 'a', 'b'], 'mine');
  expect((await list('mine')).map(({ playbackSourceAssetId }) => playbackSourceAssetId)).toEqual([...'cab']);
  expect(written).toHaveBeenCalledExactlyOnceWith('mine');
  await expect(writes.copyItems('list', ['gone'], 'mine')).rejects.toThrow();
});

it('removes a series with its episodes, and leaves those of others', async () => {
  const { writes, list } = await setUp({
    series: [createSeries({ id: 'one' }), createSeries({ id: 'two' })],
    assets: ['one', 'two'].map((seriesId) => createAsset({ id: `${seriesId}-1`, type: 'serie', seriesId })),
  });
  await writes.removeItems('list', ['one']);
  expect(await list()).toMatchObject([{ id: 'two-1' }]);
});

it("leaves a deleted playlist's lock to its items", async () => {
  const { writes, library, list } = await setUp({ assets: numbered([1]) });
  await writes.lockPlaylists(['list'], true);
  expect(await list()).toMatchObject([{ isProtected: false }]);
  await writes.removePlaylist('list');
  expect(await library.playlists.getById('list')).toBeNull();
  expect(await list()).toMatchObject([{ isProtected: true }]);
});
