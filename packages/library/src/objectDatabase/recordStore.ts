import type { LibraryPageOptions } from '../database';
import { normalizeContainsQuery } from '../filtering';
import { requestToPromise, runTransaction } from '../indexedDb';
import type { Memories, StoreMemory } from './memory';
import { maxSortString } from './ranges';
import { countByIndexWithContainsFilter, readPageByIndexWithContainsFilter } from './reads';
import { type IndexName, objectStores, type RecordStoreName } from './schema';
import { bulkPutRows, deleteByIds, deleteByIndex, keepsPlaces, runWrite } from './writes';

interface RowForm<T, Row> {
  readonly toRow: (record: T) => Row;
  readonly fromRow: (row: Row) => T;
}

export interface LibraryConnection {
  readonly database: IDBDatabase;
  readonly memories: Memories;
}

/** Creates the functions that read and write the records of one store. */
export function createRecordStore<
  T extends { readonly id: string },
  Row extends object,
  Name extends RecordStoreName,
>({ database, memories }: LibraryConnection, name: Name, { toRow, fromRow }: RowForm<T, Row>) {
  const read = <Result>(operation: (store: IDBObjectStore) => Promise<Result>, stores: string[] = [name]) =>
    runTransaction(database, stores, 'readonly', (transaction) => operation(transaction.objectStore(name)));

  /** The running search, if any. The next search waits for it, so that the names are loaded only once. */
  let search: Promise<unknown> | undefined;

  async function readIndex<Result>(
    index: IndexName<Name>,
    query: string | undefined,
    operation: (index: IDBIndex, memory: StoreMemory) => Promise<Result>,
  ): Promise<Result> {
    const start = (stores?: string[]) => {
      const memory = memories.recall(name);
      return read((store) => operation(store.index(index), memory), stores);
    };
    // The meta store holds the names that a search looks through. Every write locks it, so a search has to wait
    // for all writes. Other reads don't open it.
    if (!normalizeContainsQuery(query)) return start();
    if (search) await Promise.allSettled([search]);
    const result = start([name, objectStores.meta]);
    search = result;
    return result.finally(() => {
      if (search === result) search = undefined;
    });
  }

  const write = <Result>(operation: (store: IDBObjectStore) => Promise<Result>) =>
    memories.forgetAround([name], () =>
      runWrite(database, [name], (transaction) => operation(transaction.objectStore(name))),
    );

  const upsertMany = async (records: readonly T[]): Promise<void> => {
    let isInPlace = false;
    await runWrite(database, [name], async (transaction) => {
      const store = transaction.objectStore(name);
      isInPlace = await keepsPlaces(store, records, toRow);
      await bulkPutRows(store, records, toRow);
    });
    // What `memories` holds stays right while all rows keep their places in the indexes.
    if (!isInPlace) memories.forget([name]);
  };

  return {
    read,
    write,
    /** These functions are the same for providers, playlists, assets and series. */
    basics: {
      getById: async (id: string): Promise<T | null> => {
        const row: Row | undefined = await read((store) => requestToPromise(store.get(id)));
        return row ? fromRow(row) : null;
      },
      upsert: (record: T) => upsertMany([record]),
      upsertMany,
      remove: (id: string) => write((store) => deleteByIds(store, [id])),
    },
    async readPage(
      index: IndexName<Name>,
      range?: IDBKeyRange,
      options?: Omit<LibraryPageOptions, 'sortOption'>,
    ): Promise<T[]> {
      const rows = await readIndex(index, options?.query, (source, memory) =>
        readPageByIndexWithContainsFilter<Row>(source, { ...options, range, memory }),
      );
      return rows.map(fromRow);
    },
    listByIdPrefix: async (prefix: string): Promise<T[]> => {
      const range = IDBKeyRange.bound(prefix, prefix + maxSortString);
      const rows: Row[] = await read((store) => requestToPromise(store.getAll(range)));
      return rows.map(fromRow);
    },
    count: (index: IndexName<Name>, range: IDBKeyRange, options?: Pick<LibraryPageOptions, 'query'>) =>
      readIndex(index, options?.query, (source, memory) =>
        countByIndexWithContainsFilter(source, { query: options?.query, range, memory }),
      ),
    removeMany: (ids: readonly string[]) => write((store) => deleteByIds(store, ids)),
    deleteRange: (index: IndexName<Name>, range: IDBKeyRange) =>
      write((store) => deleteByIndex(store.index(index), range)),
  };
}
