import { requestToPromise } from '../indexedDb';
import { startAt } from './ranges';

/** Rows for each request. Fewer would need too many requests; more would block the screen. */
const chunkSize = 500;

export type Source = IDBIndex | IDBObjectStore;

/** The key of a row in `source`. */
export function keyOf(row: unknown, { keyPath }: Source): IDBValidKey {
  const fields = row as Record<string, IDBValidKey>;
  return (
    Array.isArray(keyPath) ? keyPath.map((field) => fields[field]) : fields[String(keyPath)]
  ) as IDBValidKey;
}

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
