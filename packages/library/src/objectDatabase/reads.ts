/*
 * Reads pages and counts from an index, optionally limited to rows whose name contains a query.
 * Without a query, a page comes straight from the index, and a bookmark in the shared
 * `StoreMemory` spares the next page the walk over all rows before it. With a query, the ids are
 * looked up in name pages, which stay in the same memory after the first load, and only the rows
 * of the wanted page are fetched. A store without name pages has its rows searched instead.
 */
import type { LibraryPageOptions } from '../database';
import { matchesContainsQuery, normalizeContainsQuery } from '../filtering';
import { requestToPromise } from '../indexedDb';
import { keyOf, readChunks, type Source } from './chunks';
import type { StoreMemory } from './memory';
import { countNames, findIdsByName } from './nameSearch';
import { readNamePages } from './names';
import { startAt } from './ranges';

interface FilteredRange extends Pick<LibraryPageOptions, 'query'> {
  /** When absent, the whole index is read. */
  readonly range?: IDBKeyRange;
  readonly memory: StoreMemory;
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

/** Returns the range without its first `count` rows, or null when no row is left. */
async function skipRows(index: IDBIndex, count: number, range?: IDBKeyRange): Promise<IDBKeyRange | null> {
  // This request is awaited twice, because `advance` makes it succeed again with the cursor's new
  // position. `count` must be at least 1, as IndexedDB throws an error for `advance(0)`.
  const request = index.openKeyCursor(range);
  const first = await requestToPromise(request);
  if (!first) return null;
  first.advance(count);
  const cursor = await requestToPromise(request);
  // With rows A to E and a count of 2, the cursor goes from A to C, and the new range includes C.
  // The cursor is null when the range has no more than `count` rows.
  return cursor && startAt(cursor.key, false, range);
}

async function readPage<Row>(
  index: IDBIndex,
  { range, memory }: FilteredRange,
  offset: number,
  limit: number,
): Promise<Row[]> {
  // Offsets count from the lower end of the range, so a bookmark belongs to an index and that
  // lower end.
  const list = JSON.stringify([index.name, range?.lower]);
  const bookmark = memory.bookmarks.get(list);
  // A bookmark at 100 serves a request for offset 150: reading starts after its key and skips 50
  // rows. A bookmark beyond the offset is of no use, because the range can only be shortened from
  // its start.
  const [from, skipped] =
    bookmark && bookmark.offset <= offset
      ? [startAt(bookmark.key, true, range), offset - bookmark.offset]
      : [range, offset];
  const rest = skipped > 0 ? await skipRows(index, skipped, from) : from;
  const rows = rest === null ? [] : await readRows<Row>(index, rest, limit);
  // Only a full page leaves a bookmark, since a shorter one has reached the end. Offset 100 and
  // limit 50 give a bookmark at 150 with the key of the last row read.
  if (rows.length === limit) {
    memory.bookmarks.set(list, { offset: offset + limit, key: keyOf(rows.at(-1), index) });
  }
  return rows;
}

async function recallNamePages(index: IDBIndex, memory: StoreMemory) {
  // An empty list is kept too, so a store without name pages isn't asked again while this memory
  // is in use.
  memory.namePages ??= await readNamePages(index.objectStore);
  return memory.namePages;
}

/** Searches the rows themselves. This is slow, so it is done only for a store without name pages. */
async function readMatchingRows<Row extends object>(index: IDBIndex, { range, query }: FilteredRange) {
  const matches: Row[] = [];
  for await (const rows of readChunks<Row>(index, range)) {
    matches.push(...rows.filter((row) => matchesContainsQuery(row, query)));
  }
  return matches;
}

/** Returns one page of the rows whose name contains the query, in index order. */
export async function readPageByIndexWithContainsFilter<Row extends object>(
  index: IDBIndex,
  options: FilteredRange & Pick<LibraryPageOptions, 'offset' | 'limit'>,
): Promise<Row[]> {
  const { range, limit = Number.POSITIVE_INFINITY, memory } = options;
  const offset = Math.max(0, options.offset ?? 0);
  const query = normalizeContainsQuery(options.query);
  // This also keeps a limit of 0 away from `readPage`, where an empty page would count as full
  // although it has no last row to bookmark.
  if (limit <= 0) return [];
  if (!query) return readPage(index, options, offset, limit);

  const pages = await recallNamePages(index, memory);
  if (pages.length === 0) return (await readMatchingRows<Row>(index, options)).slice(offset, offset + limit);
  // The offset counts matches, not rows, so the search has to find the skipped matches as well.
  // They are cut off before any row is fetched.
  const ids = findIdsByName(pages, { query, index, range }, offset + limit);
  return Promise.all(ids.slice(offset).map((id) => requestToPromise(index.objectStore.get(id))));
}

export async function countByIndexWithContainsFilter(
  index: IDBIndex,
  options: FilteredRange,
): Promise<number> {
  const { range, memory } = options;
  const query = normalizeContainsQuery(options.query);
  if (!query) return requestToPromise(index.count(range));

  const pages = await recallNamePages(index, memory);
  if (pages.length === 0) return (await readMatchingRows(index, options)).length;
  return countNames(pages, { query, index, range });
}
