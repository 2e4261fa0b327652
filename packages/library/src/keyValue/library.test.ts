/*
 * Checks the key-value library against texts put straight into a memory adapter, so that each case
 * starts from an exact stored state. The cases cover the schema version, migrations, locks,
 * unreadable text and the matching of queries.
 */
import { expect, it } from 'vitest';
import type { LibraryDatabase } from '../database';
import { createMemoryStorageAdapter } from '../storage/memoryAdapter';
import { createAsset, createProvider, olderLocks } from '../testing/records';
import { createJsonKeyValueLibraryDatabase } from './library';

const versionKey = 'qelvo.library:meta:schema-version';

// The default version is 1. So '2' is too new, while '0.5' is older and needs a migration that
// starts at exactly 0.5, which isn't given.
it.each([
  ['2', 'Storage schema is newer than this build supports.'],
  ['0.5', 'Missing storage migration from version 0.5.'],
])('refuses a library of version %s', async (version, message) => {
  const adapter = createMemoryStorageAdapter({ [versionKey]: version });
  const library = createJsonKeyValueLibraryDatabase({ adapter });
  await expect(library.providers.list()).rejects.toThrow(message);
  // The second call fails with the same message, because the state keeps the rejected promise of
  // its first schema check.
  await expect(library.providers.upsert(createProvider({ id: 'p1' }))).rejects.toThrow(message);
});

it('migrates an older library step by step, before anything reads it', async () => {
  const adapter = createMemoryStorageAdapter({ [versionKey]: '1', 'qelvo.library:old': '[{"id":"p1"}]' });
  // The migrations are listed in reverse, which shows that each step is found by its
  // `fromVersion`: 1 to 2 copies the text, then 2 to 3 removes the old key.
  const library: LibraryDatabase = createJsonKeyValueLibraryDatabase({
    adapter,
    storage: { version: 3 },
    migrations: [
      { fromVersion: 2, toVersion: 3, migrate: ({ removeItem }) => removeItem('old') },
      {
        fromVersion: 1,
        toVersion: 2,
        migrate: async ({ getItem, setItem }) => setItem('providers', (await getItem('old')) ?? ''),
      },
    ],
  });
  expect(await library.providers.getById('p1')).toEqual({ id: 'p1' });
  expect(await adapter.listKeys()).toEqual([versionKey, 'qelvo.library:providers']);
  expect(await adapter.getItem(versionKey)).toBe('3');
});

it('keeps the locks of earlier versions', async () => {
  const adapter = createMemoryStorageAdapter({ 'qelvo.library:locked-ids': JSON.stringify(olderLocks) });
  const locks = await createJsonKeyValueLibraryDatabase({ adapter }).listLocks();
  expect(locks.map(({ id }) => id)).toEqual(['m3u:p1:live:asset:2', 'm3u:p1:serie:series:3']);
});

it('takes unreadable text for an empty collection, and a query as typed', async () => {
  const adapter = createMemoryStorageAdapter({ 'qelvo.library:assets': '{' });
  const { assets } = createJsonKeyValueLibraryDatabase({ adapter });
  expect(await assets.listByPlaylist('list')).toEqual([]);
  await assets.upsert(createAsset({ id: 'a', name: 'World News' }));
  expect(await assets.countByPlaylist('list', 'live', { query: 'NEWS' })).toBe(1);
  // The space at the end counts: 'world news' contains 'news' but not 'news '.
  expect(await assets.countByPlaylist('list', 'live', { query: 'news ' })).toBe(0);
});
