import type { StorageAdapter } from '@qelvo/library';
import { asRecord } from '../foundations/values';
import type { M3uSnapshot } from './snapshot';

const defaultNamespace = 'qelvo.m3u-cache';

/**
 * What was read from a provider's M3U list is kept under a key that begins with this prefix. Restoring a backup
 * deletes these keys.
 */
export const m3uCachePrefix = `${defaultNamespace}:`;

export interface SnapshotStoreOptions {
  readonly adapter?: StorageAdapter | undefined;
  readonly namespace?: string | undefined;
  /** The largest number of characters that a snapshot may have as JSON. Longer snapshots aren't stored. */
  readonly maxLength: number;
}

/** Stores snapshots, so that they are still there after a restart. Without an adapter nothing is stored. */
export const createSnapshotStore = (options: SnapshotStoreOptions) => {
  const { adapter, namespace = defaultNamespace, maxLength } = options;
  const keyOf = (providerId: string) => `${namespace}:${providerId}`;

  return {
    async read(providerId: string): Promise<M3uSnapshot | null> {
      const text = await adapter?.getItem(keyOf(providerId));
      return text ? parseSnapshot(text) : null;
    },

    async write(snapshot: M3uSnapshot) {
      if (!adapter) return;
      const text = JSON.stringify(snapshot);
      if (text.length > maxLength) await adapter.removeItem(keyOf(snapshot.providerId));
      else await adapter.setItem(keyOf(snapshot.providerId), text);
    },

    async clear(providerId?: string) {
      if (!adapter) return;
      const keys = providerId ? [keyOf(providerId)] : await adapter.listKeys(`${namespace}:`);
      for (const key of keys) await adapter.removeItem(key);
    },
  };
};

const parseSnapshot = (text: string): M3uSnapshot | null => {
  try {
    const snapshot = asRecord(JSON.parse(text));
    const lists = [snapshot.playlists, snapshot.assets, snapshot.series];
    // Only this module stores snapshots, so one that has the three lists also has the other fields.
    return lists.every(Array.isArray) ? (snapshot as unknown as M3uSnapshot) : null;
  } catch {
    return null;
  }
};
