/*
 * Keeps texts in a `Map` that starts as a copy of `seed` and is lost with the adapter. Each method
 * does its work during the call itself, so calls take effect in order even when nobody awaits
 * them.
 */
import type { StorageAdapter } from '../database';

export function createMemoryStorageAdapter(seed: Readonly<Record<string, string>> = {}): StorageAdapter {
  const values = new Map(Object.entries(seed));
  return {
    kind: 'memory',
    capabilities: { persistent: false, supportsEnumeration: true, suitedFor2018TvBaseline: true },
    getItem: async (key) => values.get(key) ?? null,
    setItem: async (key, value) => {
      values.set(key, value);
    },
    removeItem: async (key) => {
      values.delete(key);
    },
    listKeys: async (prefix = '') => [...values.keys()].filter((key) => key.startsWith(prefix)),
  };
}
