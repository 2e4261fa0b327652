import type { NamePage } from './namePages';
import type { RecordStoreName } from './schema';

/**
 * Where the last read of a list ended. `key` is the key of the last row, and `offset` counts the rows up to
 * and including that one.
 */
interface Bookmark {
  readonly offset: number;
  readonly key: IDBValidKey;
}

/** What reads have found out about a store. It is valid until the order of the store's rows changes. */
export interface StoreMemory {
  namePages?: readonly NamePage[];
  /**
   * One bookmark for each list that was read. The next page starts at its bookmark, which saves skipping all
   * rows before it.
   */
  readonly bookmarks: Map<string, Bookmark>;
}

export function createMemories() {
  const memories = new Map<RecordStoreName, StoreMemory>();
  const forget = (names: readonly RecordStoreName[]) => {
    for (const name of names) memories.delete(name);
  };
  return {
    recall(name: RecordStoreName): StoreMemory {
      const memory = memories.get(name) ?? { bookmarks: new Map() };
      memories.set(name, memory);
      return memory;
    },
    /** Call this after a write: reads that were called before the write may have remembered the old rows. */
    forget,
    /**
     * For a write that may remove rows. Forgets before the write as well, because a read that begins during
     * the write gets the new rows, which the old bookmarks don't fit.
     */
    forgetAround<T>(names: readonly RecordStoreName[], write: () => Promise<T>): Promise<T> {
      forget(names);
      return write().finally(() => forget(names));
    },
  };
}

export type Memories = ReturnType<typeof createMemories>;
