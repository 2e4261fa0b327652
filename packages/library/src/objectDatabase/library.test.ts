import 'fake-indexeddb/auto';
import { IDBFactory } from 'fake-indexeddb';
import { expect, it, vi } from 'vitest';
import { createJsonLibraryDatabase } from '../createLibrary';
import { openDatabase, requestToPromise, runTransaction } from '../indexedDb';
import { createMemoryStorageAdapter } from '../storage/memoryAdapter';
import { createAsset, createProvider, createSeries, olderLocks } from '../testing/records';
import { toAssetRow, toSeriesRow } from './rows';
import { objectStoreSchemaVersion, storeIndexes, upgradeLibrary } from './schema';

const name = 'qelvo.library.indexed-library';

const openLibrary = (factory: IDBFactory, texts: Record<string, string> = {}) => {
  const adapter = { ...createMemoryStorageAdapter(texts), kind: 'object-database' } as const;
  return createJsonLibraryDatabase({ adapter, objectDatabaseFactory: factory });
};

async function readMeta(factory: IDBFactory) {
  const database = await openDatabase({ factory, name, version: objectStoreSchemaVersion }, upgradeLibrary);
  const rows: { key: string }[] = await runTransaction(
    database,
    ['__qelvo_library_meta__'],
    'readonly',
    (transaction) => requestToPromise(transaction.objectStore('__qelvo_library_meta__').getAll()),
  );
  return rows.map(({ key }) => key);
}

it('takes the older library over once', async () => {
  const factory = new IDBFactory();
  const texts = {
    'qelvo.library:providers': JSON.stringify([createProvider({ id: 'p1' })]),
    'qelvo.library:assets': '{',
  };
  expect(await openLibrary(factory, texts).providers.count()).toBe(1);
  expect(await readMeta(factory)).toEqual(['initialized-at', 'json-imported-at', 'schema-version']);
  await openLibrary(factory, texts).providers.remove('p1');
  expect(await openLibrary(factory, texts).providers.count()).toBe(0);
});

it('writes no import time when there was nothing to take over', async () => {
  const factory = new IDBFactory();
  await openLibrary(factory).providers.count();
  expect(await readMeta(factory)).toEqual(['initialized-at', 'schema-version']);
});

it('upgrades an early library: new indexes, sort fields for old rows, nothing lost', async () => {
  const factory = new IDBFactory();
  const oldFields = { nameSort: '', nameDescendingSort: undefined, addedMissing: undefined };
  const old = await openDatabase({ factory, name, version: 2 }, (database) => {
    const assets = database.createObjectStore('assets', { keyPath: 'id' });
    assets.createIndex('by-name', 'nameSort');
    assets.put({ ...toAssetRow(createAsset({ id: 'b', name: 'B', addedAt: 5 })), ...oldFields });
    assets.put({ ...toAssetRow(createAsset({ id: 'a', name: 'A', addedAt: 9 })), ...oldFields });
    database
      .createObjectStore('series', { keyPath: 'id' })
      .put({ ...toSeriesRow(createSeries({ id: 's' })), ...oldFields });
  });
  old.close();

  const library = openLibrary(factory);
  const list = async (sortOption: 'name-desc' | 'added-asc') =>
    (await library.assets.listByPlaylist('list', { sortOption })).map(({ id }) => id);
  expect(await list('name-desc')).toEqual(['b', 'a']);
  expect(await list('added-asc')).toEqual(['b', 'a']);
  expect(await library.series.listByPlaylist('list', { sortOption: 'name-desc' })).toHaveLength(1);
  const database = await openDatabase({ factory, name, version: objectStoreSchemaVersion }, upgradeLibrary);
  const { indexNames } = database.transaction('assets').objectStore('assets');
  expect([...indexNames]).toEqual(Object.keys(storeIndexes.assets).sort());
});

it('keeps the locks of earlier versions', async () => {
  const factory = new IDBFactory();
  const database = await openDatabase({ factory, name, version: objectStoreSchemaVersion }, upgradeLibrary);
  const meta = database
    .transaction('__qelvo_library_meta__', 'readwrite')
    .objectStore('__qelvo_library_meta__');
  for (const id of olderLocks) meta.put({ key: `locked:${id}`, value: '' });
  database.close();
  const locks = await openLibrary(factory).listLocks();
  expect(locks.map(({ id }) => id)).toEqual(['m3u:p1:live:asset:2', 'm3u:p1:serie:series:3']);
});

it('turns to the fallback for good when the database cannot open, and says so', async () => {
  const log = vi.spyOn(console, 'warn').mockReturnValue();
  const factory = new IDBFactory();
  (await openDatabase({ factory, name, version: objectStoreSchemaVersion + 1 }, () => {})).close();
  const library = openLibrary(factory);
  const [first, second, third] = await Promise.allSettled([
    library.providers.list(),
    library.playlists.list(),
    library.assets.search(''),
  ]);
  expect([first.status, second.status, third.status]).toEqual(['fulfilled', 'rejected', 'rejected']);
  expect(await library.getLayout()).toBe('fallback');
  expect(log.mock.calls).toEqual([[expect.any(String), { reason: expect.stringContaining('VersionError') }]]);
  await library.providers.upsert(createProvider({ id: 'p1' }));
  expect(await library.adapter.getItem('qelvo.library:providers')).toContain('p1');
});

it('fails a write whole, and goes on', async () => {
  const library = openLibrary(new IDBFactory());
  const bad = { ...createAsset({ id: 'bad' }), id: null as unknown as string };
  const assets = Array.from({ length: 250 }, (_, position) => createAsset({ id: `a${position}` }));
  await expect(library.assets.upsertMany([...assets, bad])).rejects.toThrow();
  expect(await library.assets.countByPlaylist('list', 'live')).toBe(0);
  await library.assets.upsertMany(assets);
  expect(await library.assets.countByPlaylist('list', 'live')).toBe(250);
});
