/*
 * Runs the storage adapters against a fake IndexedDB and a fake `localStorage`. The first test
 * holds all three adapters to the same behaviour. The others cover the IndexedDB adapter: copying
 * older entries, a database that can't open, and writes that the store refuses.
 */
import 'fake-indexeddb/auto';
import { IDBFactory } from 'fake-indexeddb';
import { expect, it } from 'vitest';
import { createObjectDatabaseKeyValueStore, type KeyValueStore } from './keyValueStore';
import { createMemoryStorageAdapter } from './memoryAdapter';
import { createObjectDatabaseStorageAdapter } from './objectDatabaseAdapter';
import { createSmallStoreStorageAdapter } from './smallStoreAdapter';

/** A fake `localStorage`. */
function createSmallStore(entries: Record<string, string>): Storage {
  const values = new Map(Object.entries(entries));
  return {
    get length() {
      return values.size;
    },
    key: (position) => [...values.keys()][position] ?? null,
    getItem: (key) => values.get(key) ?? null,
    setItem: (key, value) => void values.set(key, value),
    removeItem: (key) => void values.delete(key),
    clear: () => values.clear(),
  };
}

it.each([
  ['memory', () => createMemoryStorageAdapter()],
  ['small store', () => createSmallStoreStorageAdapter(createSmallStore({}))],
  ['object database', () => createObjectDatabaseStorageAdapter({ factory: new IDBFactory() })],
])('keeps texts in %s, calls in order', async (_name, createAdapter) => {
  const adapter = createAdapter();
  // The calls start without waiting for one another, so the answers are right only if the adapter
  // keeps the order of calls.
  const answers = await Promise.all([
    adapter.getItem('a:1'),
    adapter.setItem('a:1', 'first'),
    adapter.setItem('a:1', 'second'),
    adapter.getItem('a:1'),
    adapter.setItem('b:1', ''),
    adapter.removeItem('a:1'),
    adapter.removeItem('a:2'),
    adapter.getItem('a:1'),
    adapter.getItem('b:1'),
    adapter.setItem('a:3', ''),
    adapter.listKeys('a:'),
  ]);
  // Writes and removals resolve to undefined and drop out. The four reads and the key list remain;
  // `b:1` must give an empty text, not null.
  expect(answers.filter((answer) => answer !== undefined)).toEqual([null, 'second', null, '', ['a:3']]);
  expect((await adapter.listKeys()).filter((key) => !key.startsWith('__'))).toHaveLength(2);
});

it('copies older entries once, and never over newer ones', async () => {
  const factory = new IDBFactory();
  await createObjectDatabaseKeyValueStore({ factory }).set('qelvo.newer', 'stored');
  // `qelvo:lock` lacks the dot of the prefix `qelvo.`, so it isn't copied. The listing below asks
  // for `qelvo` without the dot and would show it.
  const migrationStorage = createSmallStore({ 'qelvo.older': '1', 'qelvo.newer': 'old', 'qelvo:lock': '1' });
  const first = createObjectDatabaseStorageAdapter({ factory, migrationStorage });
  expect(await first.listKeys('qelvo')).toEqual(['qelvo.newer', 'qelvo.older']);
  expect(await first.getItem('qelvo.newer')).toBe('stored');

  // The first adapter has stored its migration mark by now, so the second one copies nothing, not
  // even a new key.
  migrationStorage.setItem('qelvo.late', '1');
  const second = createObjectDatabaseStorageAdapter({ factory, migrationStorage });
  expect(await second.getItem('qelvo.late')).toBeNull();
});

it('answers from the fallback for a whole run when the database cannot open', async () => {
  const adapter = createObjectDatabaseStorageAdapter({
    store: createObjectDatabaseKeyValueStore({
      factory: {
        // The throw makes the adapter's first `store.get` reject. From then on, each call goes
        // straight to the fallback.
        open: () => {
          throw new Error('no database');
        },
      } as unknown as IDBFactory,
    }),
    fallbackAdapter: createMemoryStorageAdapter({ key: 'kept' }),
  });
  expect(await adapter.getItem('key')).toBe('kept');
  await adapter.setItem('other', 'value');
  expect(await adapter.listKeys()).toEqual(['key', 'other']);
});

it('never answers a refused write with the value before it, not even after a restart', async () => {
  const store = createObjectDatabaseKeyValueStore({ factory: new IDBFactory() });
  let isFull = false;
  const refusing =
    <Input extends unknown[]>(operation: (...input: Input) => Promise<void>) =>
    async (...input: Input) => {
      if (isFull) throw new Error('full');
      return operation(...input);
    };
  // Only writes are refused. Reads still reach the real store, where the old values remain, so a
  // stale answer is possible.
  const fullStore: KeyValueStore = { ...store, set: refusing(store.set), remove: refusing(store.remove) };
  const fallbackAdapter = createMemoryStorageAdapter();
  const start = () => createObjectDatabaseStorageAdapter({ store: fullStore, fallbackAdapter });

  const adapter = start();
  await adapter.setItem('changed', 'old');
  await adapter.setItem('removed', 'old');
  isFull = true;
  const writes = [
    adapter.setItem('changed', 'new'),
    adapter.removeItem('removed'),
    adapter.setItem('added', 'new'),
  ];
  // This read starts while the writes are pending. The store may still give `old`, so the adapter
  // has to look up the refused keys after reading.
  const seen = adapter.getItem('changed');
  await Promise.all(writes);
  expect(await seen).toBe('new');

  // A new adapter on the same store and fallback knows the refused keys only from the list saved
  // in the fallback.
  const restarted = start();
  for (const each of [adapter, restarted]) {
    expect(await each.getItem('changed')).toBe('new');
    expect(await each.getItem('removed')).toBeNull();
    // `removed` is still in the store, but it is a refused key that the fallback doesn't hold, so
    // it isn't listed.
    expect((await each.listKeys()).filter((key) => !key.startsWith('__'))).toEqual(['changed', 'added']);
  }
  isFull = false;
  // A successful write takes the key off the refused list. The next adapter then reads `newest`
  // from the store, although the fallback still holds `new`.
  await restarted.setItem('changed', 'newest');
  expect(await start().getItem('changed')).toBe('newest');
});
