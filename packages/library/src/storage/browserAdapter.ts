/*
 * Chooses between IndexedDB, `localStorage` and memory. The second choice is built even when
 * IndexedDB is present, because the IndexedDB adapter needs it as its fallback.
 */
import type { StorageAdapter } from '../database';
import type { KeyValueStoreOptions } from './keyValueStore';
import { createMemoryStorageAdapter } from './memoryAdapter';
import { createObjectDatabaseStorageAdapter } from './objectDatabaseAdapter';
import { resolveSmallStoreStorageAdapter } from './smallStoreAdapter';

/** Makes an adapter for the best storage that is available. */
export function createBrowserStorageAdapter({
  onDataLoss,
}: Pick<KeyValueStoreOptions, 'onDataLoss'>): StorageAdapter {
  if (typeof window === 'undefined') return createMemoryStorageAdapter();
  const smallStoreAdapter = resolveSmallStoreStorageAdapter();
  const fallbackAdapter = smallStoreAdapter ?? createMemoryStorageAdapter();
  // Tests only that `indexedDB` exists. If opening it fails later, the adapter itself turns to the
  // fallback.
  if (!window.indexedDB) return fallbackAdapter;
  // `window.localStorage` is read again only after the probe has succeeded, since reading it can
  // throw.
  return createObjectDatabaseStorageAdapter({
    onDataLoss,
    fallbackAdapter,
    migrationStorage: smallStoreAdapter ? window.localStorage : undefined,
  });
}
