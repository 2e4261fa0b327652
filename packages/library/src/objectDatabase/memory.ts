import type { NamePage } from './namePages';
import type { RecordStoreName } from './schema';

/** Where a read of a list ended: so many rows lie up to this key. */
interface Bookmark {
  readonly offset: number;
  readonly key: IDBValidKey;
}

/** What reads have learnt of a store since its order last changed. */
export interface StoreMemory {
  namePages?: readonly NamePage[];
  /** By list. The next page goes on from there, without walking past all rows before it. */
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
    /** Call when a write is over: reads called before it may still have learnt the old state. */
    forget,
    /** For a write that may remove rows. Also before it: a read that begins meanwhile sees the rows after it. */
    forgetAround<T>(names: readonly RecordStoreName[], write: () => Promise<T>): Promise<T> {
      forget(names);
      return write().finally(() => forget(names));
    },
  };
}

export type Memories = ReturnType<typeof createMemories>;
