/*
 * Defines the object stores and their indexes, and brings a library of any older version up to
 * this definition. `upgradeLibrary` creates the stores and indexes that are missing, drops
 * obsolete ones, and then fills in index fields that old rows lack. The order of the fields in an
 * index decides which ranges can be read from it: the ranges fix the first fields and leave the
 * later ones open, which then give the order of the rows.
 */
import { requestToPromise } from '../indexedDb';
import type { Asset } from '../records';
import { buildPlaylistItemIndexFields } from './rows';

/**
 * The browser only starts an upgrade when this number is higher than the stored version, so any
 * change to stores or indexes needs a higher one.
 */
export const objectStoreSchemaVersion = 5;

export const objectStores = {
  meta: '__qelvo_library_meta__',
  providers: 'providers',
  playlists: 'playlists',
  assets: 'assets',
  series: 'series',
  guides: 'guides',
} as const;

/** All stores except `meta`. */
export const recordStores = ['providers', 'playlists', 'assets', 'series', 'guides'] as const;
export type RecordStoreName = (typeof recordStores)[number];

/** The indexes that assets and series have in common. */
const playlistItemIndexes = {
  'by-sort': ['sort', 'nameSort', 'id'],
  'by-playlist-sort': ['playlistKey', 'sort', 'nameSort', 'id'],
  'by-playlist-name': ['playlistKey', 'nameSort', 'sort', 'id'],
  'by-playlist-name-desc': ['playlistKey', 'nameDescendingSort', 'sort', 'nameSort', 'id'],
  'by-playlist-added': ['playlistKey', 'addedMissing', 'addedSort', 'sort', 'nameSort', 'id'],
  'by-playlist-added-desc': ['playlistKey', 'addedMissing', 'addedDescendingSort', 'sort', 'nameSort', 'id'],
} as const;

/** Every index ends in the id, so no two rows share a key. */
export const storeIndexes = {
  providers: {
    'by-name': ['nameSort', 'id'],
    'by-active': ['isActiveFlag', 'id'],
  },
  playlists: {
    'by-sort': ['sort', 'nameSort', 'id'],
    'by-provider-sort': ['providerKey', 'sort', 'nameSort', 'id'],
    'by-provider-type-sort': ['providerKey', 'type', 'sort', 'nameSort', 'id'],
    'by-favorite-sort': ['isFavoriteFlag', 'sort', 'nameSort', 'id'],
    'by-favorite-type-sort': ['isFavoriteFlag', 'type', 'sort', 'nameSort', 'id'],
  },
  assets: {
    ...playlistItemIndexes,
    'by-playlist-type': ['playlistKey', 'type', 'id'],
    'by-type-sort': ['type', 'sort', 'nameSort', 'id'],
    'by-series-type-season-sort': ['seriesKey', 'type', 'seasonSort', 'sort', 'nameSort', 'id'],
    'by-provider-type': ['providerKey', 'type', 'id'],
  },
  series: {
    ...playlistItemIndexes,
    'by-provider': ['providerKey', 'id'],
    'by-name': ['nameSort', 'sort', 'id'],
    'by-playlist-source-series': ['playlistKey', 'sourceSeriesId', 'id'],
  },
  guides: {
    'by-channel-start': ['channelKey', 'startAtMs', 'titleSort', 'id'],
  },
} as const;

/**
 * Ties an index name to its store, so that asking `guides` for `by-sort` fails to compile.
 */
export type IndexName<Store extends RecordStoreName> = keyof (typeof storeIndexes)[Store] & string;

/**
 * Series still use `by-provider` and `by-name`, so these are deleted from the assets only.
 */
const obsoleteAssetIndexes = ['by-provider', 'by-name', 'by-type-name'];

/** Creates the stores of a new library, or upgrades a library of any older version. */
export async function upgradeLibrary(
  database: IDBDatabase,
  transaction: IDBTransaction,
  oldVersion: number,
): Promise<void> {
  // Stores can only be created during a version change, and creating one that exists throws an
  // error.
  const ensureStore = (name: string, keyPath: string) =>
    database.objectStoreNames.contains(name)
      ? transaction.objectStore(name)
      : database.createObjectStore(name, { keyPath });

  ensureStore(objectStores.meta, 'key');
  for (const name of recordStores) {
    const store = ensureStore(name, 'id');
    for (const [index, keyPath] of Object.entries(storeIndexes[name])) {
      // Only the name is compared. An index whose fields change needs a new name, or existing
      // libraries keep the old one. A new index on a store with rows is filled by the database.
      if (!store.indexNames.contains(index)) store.createIndex(index, [...keyPath]);
    }
  }

  const assets = transaction.objectStore(objectStores.assets);
  for (const index of obsoleteAssetIndexes) {
    if (assets.indexNames.contains(index)) assets.deleteIndex(index);
  }

  // Rows from before version 3 have no fields for sorting by name and by added time.
  if (oldVersion > 0 && oldVersion < 3) {
    // Until the fields are added, these rows are missing from the indexes that use them. A new
    // library has version 0 and no rows to refresh.
    await refreshItemIndexFields(assets);
    await refreshItemIndexFields(transaction.objectStore(objectStores.series));
  }
}

async function refreshItemIndexFields(store: IDBObjectStore): Promise<void> {
  // The cursor reuses this one request, so the loop awaits it again after each `continue`. It
  // yields null after the last row, or at once for an empty store.
  const request = store.openCursor();
  let cursor = await requestToPromise(request);
  while (cursor) {
    const row: Asset = cursor.value;
    // The update isn't awaited. Its request belongs to the same transaction, so if it fails
    // unhandled, the whole upgrade is undone.
    cursor.update({ ...row, ...buildPlaylistItemIndexFields(row) });
    cursor.continue();
    cursor = await requestToPromise(request);
  }
}
