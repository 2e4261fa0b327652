import { requestToPromise } from '../indexedDb';
import { startAt } from './ranges';
import { normalizeSortText } from './rows';
import type { RecordStoreName } from './schema';

/** Ids and lower-cased names in index order, as far as a search has walked. */
interface KnownNames {
  readonly ids: string[];
  readonly names: string[];
  lastKey?: IDBValidKey;
  isComplete: boolean;
}

/**
 * What searches have learnt of a store since its order last changed: the next letter typed needn't walk through
 * 100,000 rows again.
 */
export type NameMemory = Map<string, KnownNames>;

const rememberedRanges = 6;

export type NameMemories = Readonly<Record<RecordStoreName, NameMemory>>;

export const createNameMemories = (): NameMemories => ({
  providers: new Map(),
  playlists: new Map(),
  assets: new Map(),
  series: new Map(),
  guides: new Map(),
});

/** Call when a write is over: reads called before it may still have learnt the old names. */
export const forgetNames = (memories: NameMemories, stores: readonly RecordStoreName[]): void => {
  for (const name of stores) memories[name].clear();
};

function recall(memory: NameMemory, index: IDBIndex, range?: IDBKeyRange): KnownNames {
  const place = JSON.stringify([index.name, range?.lower]);
  const known = memory.get(place) ?? { ids: [], names: [], isComplete: false };
  memory.delete(place);
  memory.set(place, known);
  for (const oldest of memory.keys()) if (memory.size > rememberedRanges) memory.delete(oldest);
  return known;
}

/** Ids of the rows whose name contains the query, in index order; the query is lower-cased already. */
export async function findIdsByName(
  index: IDBIndex,
  query: string,
  options: { readonly range?: IDBKeyRange; readonly memory: NameMemory; readonly limit?: number },
): Promise<string[]> {
  const { range, limit = Number.POSITIVE_INFINITY } = options;
  const known = recall(options.memory, index, range);
  const matches: string[] = [];
  /** Whether the page is full with this one. */
  const take = (id: string, name: string): boolean => {
    if (name.includes(query)) matches.push(id);
    return matches.length >= limit;
  };

  let position = 0;
  for (; position < known.ids.length; position += 1) {
    if (take(known.ids[position] ?? '', known.names[position] ?? '')) return matches;
  }
  if (known.isComplete) return matches;

  const rest = known.lastKey === undefined ? range : startAt(known.lastKey, true, range);
  // Most indexes hold the name in their keys, so that no row need be read.
  const namePosition = [index.keyPath].flat().indexOf('nameSort');
  const request = (namePosition < 0 ? index.openCursor(rest) : index.openKeyCursor(rest)) as IDBRequest<
    IDBCursor | IDBCursorWithValue | null
  >;
  for (let cursor = await requestToPromise(request); cursor; cursor = await requestToPromise(request)) {
    const id = String(cursor.primaryKey);
    const name =
      'value' in cursor ? normalizeSortText(cursor.value.name) : String([cursor.key].flat()[namePosition]);
    // Another search may walk the same way and be ahead.
    if (position === known.ids.length) {
      known.ids.push(id);
      known.names.push(name);
      known.lastKey = cursor.key;
    }
    position += 1;
    if (take(id, name)) return matches;
    cursor.continue();
  }
  known.isComplete = true;
  return matches;
}
