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
  return {
    recall(name: RecordStoreName): StoreMemory {
      const memory = memories.get(name) ?? { bookmarks: new Map() };
      memories.set(name, memory);
      return memory;
    },
    /** Call when a write is over: reads called before it may still have learnt the old state. */
    forget(names: readonly RecordStoreName[]): void {
      for (const name of names) memories.delete(name);
    },
  };
}

export type Memories = ReturnType<typeof createMemories>;
