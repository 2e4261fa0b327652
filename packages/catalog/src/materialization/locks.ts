import type { LibraryDatabase, Playlist, StorageAdapter } from '@qelvo/library';
import { buildProviderLocksKey } from './markers';

interface Lockable {
  readonly id: string;
  readonly isProtected: boolean;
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

  /** The stored records of the playlists: themselves, their items and their series' episodes. */
  const readStored = async (playlists: readonly Playlist[]): Promise<Lockable[]> => {
    const records: Lockable[] = [...playlists];
    for (const { id, type } of playlists) {
      for (const asset of await database.assets.listByPlaylist(id)) records.push(asset);
      if (type !== 'serie') continue;
      for (const series of await database.series.listByPlaylist(id)) records.push(series);
    }
    return records;
  };

  return {
    readStored,

    /** Call before the playlists are removed. */
    async remember(providerId: string, playlists: readonly Playlist[]): Promise<void> {
      const remembered = await readRemembered(providerId);
      let isChanged = false;
      for (const { id, isProtected } of await readStored(playlists)) {
        if (isProtected === remembered.has(id)) continue;
        isChanged = true;
        if (isProtected) remembered.add(id);
        else remembered.delete(id);
      }
      if (!isChanged) return;
      await adapter.setItem(buildProviderLocksKey(namespace, providerId), JSON.stringify([...remembered]));
    },

    /** The fetched records, each locked when the stored one is, or when it was before it was removed. */
    async keep<Item extends Lockable>(
      providerId: string,
      fetched: readonly Item[],
      stored: readonly Lockable[],
    ): Promise<Item[]> {
      const remembered = await readRemembered(providerId);
      const storedLocks = new Map(stored.map(({ id, isProtected }) => [id, isProtected]));
      return fetched.map((item) => {
        const isProtected = storedLocks.get(item.id) ?? remembered.has(item.id);
        return isProtected === item.isProtected ? item : { ...item, isProtected };
      });
    },
  };
};

export type Locks = ReturnType<typeof createLocks>;
