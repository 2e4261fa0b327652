import type { LibraryDatabase, Playlist, StorageAdapter } from '@qelvo/library';
import { runInSlices } from '../foundations';
import { buildProviderLocksKey } from './markers';

interface Lockable {
  readonly id: string;
  readonly isProtected: boolean;
}

/** Whether each stored record, by its id, is locked. */
type StoredLocks = ReadonlyMap<string, boolean>;

export const readLocks = (stored: readonly Lockable[]): StoredLocks =>
  new Map(stored.map(({ id, isProtected }) => [id, isProtected]));

function* applyLocks<Item extends Lockable>(
  items: readonly Item[],
  isLocked: (id: string) => boolean,
): Generator<void, Item[]> {
  const result: Item[] = [];
  for (const item of items) {
    const isProtected = isLocked(item.id);
    result.push(isProtected === item.isProtected ? item : { ...item, isProtected });
    yield;
  }
  return result;
}

/**
 * Keeps parental locks alive while a provider's records are replaced, or removed and imported again.
 * Providers know nothing of them: without this, updating a catalogue would unlock it without the PIN.
 */
export const createLocks = (adapter: StorageAdapter, database: LibraryDatabase, namespace: string) => {
  const readRemembered = async (providerId: string): Promise<Set<unknown>> => {
    const text = await adapter.getItem(buildProviderLocksKey(namespace, providerId));
    const ids: unknown = text ? JSON.parse(text) : [];
    return new Set(Array.isArray(ids) ? ids : []);
  };

  /** The locks of the playlists, their items and their series' episodes. */
  const readStoredLocks = async (playlists: readonly Playlist[]): Promise<StoredLocks> => {
    const locks = new Map(readLocks(playlists));
    for (const { id, type } of playlists) {
      for (const asset of await database.assets.listByPlaylist(id)) locks.set(asset.id, asset.isProtected);
      if (type !== 'serie') continue;
      for (const series of await database.series.listByPlaylist(id)) locks.set(series.id, series.isProtected);
    }
    return locks;
  };

  return {
    readStoredLocks,

    /** Call before the playlists are removed. */
    async remember(providerId: string, playlists: readonly Playlist[]): Promise<void> {
      const remembered = await readRemembered(providerId);
      let isChanged = false;
      for (const [id, isProtected] of await readStoredLocks(playlists)) {
        if (isProtected === remembered.has(id)) continue;
        isChanged = true;
        if (isProtected) remembered.add(id);
        else remembered.delete(id);
      }
      if (!isChanged) return;
      await adapter.setItem(buildProviderLocksKey(namespace, providerId), JSON.stringify([...remembered]));
    },

    /** The fetched records, each locked when the stored one is, or was when it was removed. */
    async keep<Item extends Lockable>(
      providerId: string,
      fetched: readonly Item[],
      stored: StoredLocks,
    ): Promise<Item[]> {
      const remembered = await readRemembered(providerId);
      return runInSlices(applyLocks(fetched, (id) => stored.get(id) ?? remembered.has(id)));
    },
  };
};

export type Locks = ReturnType<typeof createLocks>;
