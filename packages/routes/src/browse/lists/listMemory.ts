import type { CatalogItem } from '@qelvo/catalog';

export interface ItemBatch {
  readonly items: readonly CatalogItem[];
  readonly hasMore: boolean;
}

interface RememberedBatch {
  readonly playlistId: string;
  readonly result: Promise<ItemBatch>;
  expiresAt: number;
}

/** A playlist that is opened again within this time needs no new read of its first items. */
const strictModeDuplicateRequestWindowMs = 5000;

export type ListMemory = ReturnType<typeof createListMemory>;

/**
 * Remembers how many items each playlist has and, for a few seconds, its first items. All browse screens
 * share this memory.
 */
export function createListMemory() {
  const counts = new Map<string, number>();
  const countReads = new Map<string, Promise<number>>();
  const batches = new Map<string, RememberedBatch>();

  function setCount(playlistId: string, count: number) {
    countReads.delete(playlistId);
    counts.set(playlistId, count);
  }

  return {
    getCount: (playlistId: string) => counts.get(playlistId),
    setCount,

    /** If the playlist changes during the read, the result isn't kept. */
    async getOrLoadPlaylistItemCount(playlistId: string, read: () => Promise<number>): Promise<void> {
      if (counts.has(playlistId)) return;
      const result = countReads.get(playlistId) ?? read();
      countReads.set(playlistId, result);
      try {
        const count = await result;
        if (countReads.get(playlistId) === result) setCount(playlistId, count);
      } finally {
        if (countReads.get(playlistId) === result) countReads.delete(playlistId);
      }
    },

    /** Calls with the same key share one read. A failed read isn't kept. */
    loadFirstBatch(playlistId: string, key: string, read: () => Promise<ItemBatch>): Promise<ItemBatch> {
      for (const [oldKey, { expiresAt }] of batches) if (expiresAt < Date.now()) batches.delete(oldKey);
      const known = batches.get(key);
      if (known) return known.result;

      const entry = { playlistId, result: read(), expiresAt: Number.POSITIVE_INFINITY };
      batches.set(key, entry);
      entry.result.then(
        () => (entry.expiresAt = Date.now() + strictModeDuplicateRequestWindowMs),
        () => (entry.expiresAt = 0),
      );
      return entry.result;
    },

    forgetPlaylist(playlistId: string) {
      counts.delete(playlistId);
      countReads.delete(playlistId);
      for (const [key, entry] of batches) if (entry.playlistId === playlistId) batches.delete(key);
    },

    forgetAll() {
      for (const table of [counts, countReads, batches]) table.clear();
    },
  };
}
