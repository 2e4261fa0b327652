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
 * What reads remember of a store, so that later reads are faster. Valid until the order of its rows changes.
 */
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
     * Forgets both before and after `write`, which may remove rows. A read that begins during the write gets
     * the new rows, and an old bookmark would be wrong for them.
     */
    forgetAround<T>(names: readonly RecordStoreName[], write: () => Promise<T>): Promise<T> {
      forget(names);
      return write().finally(() => forget(names));
    },
  };
}

export type Memories = ReturnType<typeof createMemories>;
