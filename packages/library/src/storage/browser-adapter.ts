/*
 * Picks a storage by what the environment has: memory without a `window`, otherwise IndexedDB
 * backed by a fallback, or that fallback alone.
 */
import type { StorageAdapter } from '../database';
import { createMemoryStorageAdapter } from './memory-adapter';
import { createObjectDatabaseStorageAdapter } from './object-database-adapter';
import { createSmallStoreStorageAdapter, resolveSmallStore } from './small-store-adapter';

/** The best storage that the environment offers; outside a web view, memory. */
export function createBrowserStorageAdapter(): StorageAdapter {
  if (typeof window === 'undefined') return createMemoryStorageAdapter();
  const smallStore = resolveSmallStore();
  const fallbackAdapter = smallStore
    ? createSmallStoreStorageAdapter(smallStore)
    : createMemoryStorageAdapter();
  if (!window.indexedDB) return fallbackAdapter;
  // The small store, if there is one, has two roles here: it is behind the fallback and is passed
  // as `migrationStorage`.
  return createObjectDatabaseStorageAdapter({ fallbackAdapter, migrationStorage: smallStore ?? undefined });
}
