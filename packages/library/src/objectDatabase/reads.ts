import type { LibraryPageOptions } from '../database';
import { matchesContainsQuery, normalizeContainsQuery } from '../filtering';
import { requestToPromise } from '../indexedDb';
import { findIdsByName, type NameMemory } from './names';
import { startAt } from './ranges';

/** Rows to ask for at once: enough to make up for the way there, few enough not to hold the screen up. */
const chunkSize = 500;

type Source = IDBIndex | IDBObjectStore;

interface FilteredRange extends Pick<LibraryPageOptions, 'query'> {
  /** Absent: the whole index. */
  readonly range?: IDBKeyRange;
  readonly memory: NameMemory;
}

/** The key of a row in an index, or in its store. */
const keyOf = (row: Record<string, IDBValidKey>, { keyPath }: Source): IDBValidKey =>
  (Array.isArray(keyPath) ? keyPath.map((field) => row[field]) : row[String(keyPath)]) as IDBValidKey;

/** Walks the rows in key order, a chunk at a time. */
export async function* readChunks<Row>(
  source: Source,
  range?: IDBKeyRange,
  limit = Number.POSITIVE_INFINITY,
): AsyncGenerator<Row[]> {
  let rest = range;
  for (let left = limit; left > 0; left -= chunkSize) {
    const count = Math.min(chunkSize, left);
    const rows = await requestToPromise(source.getAll(rest, count));
    yield rows;
    if (rows.length < count) return;
    rest = startAt(keyOf(rows.at(-1), source), true, range);
  }
}

async function readRows<Row>(source: Source, range?: IDBKeyRange, limit?: number): Promise<Row[]> {
  const all: Row[] = [];
  for await (const rows of readChunks<Row>(source, range, limit)) all.push(...rows);
  return all;
}

export const readAllByStore = <Row>(store: IDBObjectStore): Promise<Row[]> => readRows(store);

export async function readPrimaryKeysByIndex(index: IDBIndex, range?: IDBKeyRange): Promise<string[]> {
  return (await requestToPromise(index.getAllKeys(range))).map(String);
}

/** The range after its first rows, or null when no row is left. */
async function skipRows(index: IDBIndex, count: number, range?: IDBKeyRange): Promise<IDBKeyRange | null> {
  const request = index.openKeyCursor(range);
  const first = await requestToPromise(request);
  if (!first) return null;
  first.advance(count);
  const cursor = await requestToPromise(request);
  return cursor && startAt(cursor.key, false, range);
}

/** One page of the rows whose name contains the query, in index order. */
export async function readPageByIndexWithContainsFilter<Row extends object>(
  index: IDBIndex,
  options: FilteredRange & Pick<LibraryPageOptions, 'offset' | 'limit'>,
): Promise<Row[]> {
  const { range, limit, memory } = options;
  const offset = Math.max(0, options.offset ?? 0);
  const query = normalizeContainsQuery(options.query);
  if (limit !== undefined && limit <= 0) return [];
  if (!query) {
    const rest = offset > 0 ? await skipRows(index, offset, range) : range;
    return rest === null ? [] : readRows(index, rest, limit);
  }
  if (limit === undefined) {
    const rows = await readRows<Row>(index, range);
    return rows.filter((row: { readonly name?: string }) => matchesContainsQuery(row, query)).slice(offset);
  }
  const ids = await findIdsByName(index, query, { range, memory, limit: offset + limit });
  return Promise.all(ids.slice(offset).map((id) => requestToPromise(index.objectStore.get(id))));
}

export async function countByIndexWithContainsFilter(
  index: IDBIndex,
  { range, memory, query: text }: FilteredRange,
): Promise<number> {
  const query = normalizeContainsQuery(text);
  if (!query) return requestToPromise(index.count(range));
  return (await findIdsByName(index, query, { range, memory })).length;
}
