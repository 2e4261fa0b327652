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

/**
 * What is kept in memory about an object store, so that later reads of it are faster. Valid until the order
 * of its rows changes.
 */
export interface StoreMemory {
  namePages?: readonly NamePage[];
  /**
   * One bookmark for each list that was read. To read the next page of a list, IndexedDB starts at the
   * bookmark and needn't skip all rows before it.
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
    /** Call this after a write, because an earlier read may have remembered the old rows. */
    forget,
    /**
     * Forgets before `write`, so that later reads don't use the bookmarks of removed rows. Forgets again
     * after it, because reads that were already running may have added such bookmarks.
     */
    forgetAround<T>(names: readonly RecordStoreName[], write: () => Promise<T>): Promise<T> {
      forget(names);
      return write().finally(() => forget(names));
    },
  };
}

export type Memories = ReturnType<typeof createMemories>;
