import type { StorageAdapter } from '../database';

const probeKey = '__qelvo_storage_probe__';

export function listSmallStoreKeys(store: Storage): string[] {
  return Array.from({ length: store.length }, (_, position) => store.key(position)).filter(
    (key) => key !== null,
  );
}

export function createSmallStoreStorageAdapter(store: Storage): StorageAdapter {
  return {
    kind: 'small-store',
    capabilities: { persistent: true, supportsEnumeration: true, suitedFor2018TvBaseline: true },
    getItem: async (key) => store.getItem(key),
    setItem: async (key, value) => store.setItem(key, value),
    removeItem: async (key) => store.removeItem(key),
    listKeys: async (prefix = '') => listSmallStoreKeys(store).filter((key) => key.startsWith(prefix)),
  };
}

/** Returns an adapter for `localStorage`, or null if `localStorage` is missing or can't be written. */
export function resolveSmallStoreStorageAdapter(): StorageAdapter | null {
  try {
    // Even reading `window.localStorage` can throw an error.
    const store = window.localStorage;
    store.setItem(probeKey, '1');
    store.removeItem(probeKey);
    return createSmallStoreStorageAdapter(store);
  } catch {
    return null;
  }
}
