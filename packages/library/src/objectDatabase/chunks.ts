import { requestToPromise } from '../indexedDb';
import { startAt } from './ranges';

/**
 * The number of rows that one request reads. Smaller chunks would need too many requests; larger ones would
 * freeze the app for a moment.
 */
const chunkSize = 500;

export type Source = IDBIndex | IDBObjectStore;

/** Returns the key that a row has in `source`. */
export function keyOf(row: unknown, { keyPath }: Source): IDBValidKey {
  const fields = row as Record<string, IDBValidKey>;
  return (
    Array.isArray(keyPath) ? keyPath.map((field) => fields[field]) : fields[String(keyPath)]
  ) as IDBValidKey;
}

/** Yields the rows in key order, in chunks of at most `chunkSize` rows. */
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
