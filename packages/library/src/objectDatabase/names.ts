import { requestToPromise } from '../indexedDb';
import { compareKeyTexts } from '../ordering';
import { readChunks } from './chunks';
import { type NameEntry, type NamePage, openNamePage, type PackedNames, packNames } from './namePages';
import { objectStores } from './schema';

/*
 * The meta store holds a copy of the names of all assets and series, because reading 100,000 rows for a
 * search takes seconds. The copy is sorted by id and split into pages.
 */

const namedStores: readonly string[] = [objectStores.assets, objectStores.series];

/**
 * The number of names on a page. When a row changes, its whole page is written again, so a page must be
 * small.
 */
const pageSize = 500;

interface PageRow {
  readonly key: string;
  readonly value: PackedNames;
}

/** Maps the id of each changed row to its new entry, or to null if the row was removed. */
type NameChanges = Map<string, NameEntry | null>;

const openMeta = ({ transaction }: IDBObjectStore) => transaction.objectStore(objectStores.meta);
const buildKey = (store: IDBObjectStore, id: string) => `names:${store.name}:${id}`;
const createPagesRange = (store: IDBObjectStore) =>
  IDBKeyRange.bound(buildKey(store, ''), buildKey(store, '\uffff'));

const readKeys = (store: IDBObjectStore) =>
  requestToPromise(openMeta(store).getAllKeys(createPagesRange(store)));

/** Returns the store's name pages. If there are none, the caller must search the store's rows. */
export async function readNamePages(store: IDBObjectStore): Promise<NamePage[]> {
  // One request for each page: for values of this size, `getAll` takes five times as long.
  const rows: PageRow[] = await Promise.all(
    (await readKeys(store)).map((key) => requestToPromise(openMeta(store).get(key))),
  );
  return rows.map(({ value }) => openNamePage(value));
}

export const forgetNames = (store: IDBObjectStore): void => {
  openMeta(store).delete(createPagesRange(store));
};

/** Stores entries, which must be sorted by id, as pages of about the same size. */
function putPages(store: IDBObjectStore, entries: readonly NameEntry[]): void {
  const size = Math.ceil(entries.length / Math.ceil(entries.length / pageSize));
  for (let start = 0; start < entries.length; start += size) {
    const page = entries.slice(start, start + size);
    const row: PageRow = { key: buildKey(store, page[0]?.id ?? ''), value: packNames(page) };
    openMeta(store).put(row);
  }
}

/** Returns the lowest id of each page. If the store has no pages yet, they are first made from its rows. */
async function ensurePages(store: IDBObjectStore): Promise<string[]> {
  let keys = await readKeys(store);
  if (keys.length === 0) {
    for await (const rows of readChunks<NameEntry>(store)) putPages(store, rows);
    keys = await readKeys(store);
  }
  return keys.map((key) => String(key).slice(buildKey(store, '').length));
}

/**
 * Returns the lowest id of the page to which `id` belongs. An id that comes before all pages belongs to the
 * first one.
 */
function findPage(firstIds: readonly string[], id: string): string {
  let low = 0;
  let high = firstIds.length - 1;
  while (low < high) {
    const middle = (low + high + 1) >> 1;
    if ((firstIds[middle] ?? '') <= id) low = middle;
    else high = middle - 1;
  }
  return firstIds[low] ?? '';
}

async function changePage(store: IDBObjectStore, firstId: string, changes: NameChanges): Promise<void> {
  const key = buildKey(store, firstId);
  const row: PageRow | undefined = await requestToPromise(openMeta(store).get(key));
  const entries = (row ? openNamePage(row.value)() : []).filter(({ id }) => !changes.has(id));
  for (const entry of changes.values()) if (entry) entries.push(entry);
  entries.sort((left, right) => compareKeyTexts(left.id, right.id));
  openMeta(store).delete(key);
  putPages(store, entries);
}

/** Runs `change`, then updates the name pages. `change` must call `note` for each row it puts or deletes. */
export async function withNames(
  store: IDBObjectStore,
  change: (note: (id: string, row: object | null) => void) => Promise<void>,
): Promise<void> {
  if (!namedStores.includes(store.name)) return change(() => {});
  const firstIds = await ensurePages(store);
  const changesByPage = new Map<string, NameChanges>();
  await change((id, row) => {
    const firstId = findPage(firstIds, id);
    const changes: NameChanges = changesByPage.get(firstId) ?? new Map();
    changesByPage.set(firstId, changes.set(id, row as NameEntry | null));
  });
  await Promise.all([...changesByPage].map(([firstId, changes]) => changePage(store, firstId, changes)));
}
