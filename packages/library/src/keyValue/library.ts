/*
 * Builds a `LibraryDatabase` on top of a plain key-value adapter. All collections, the library
 * store and the lock functions share one state object, and with it one operation lock and one
 * schema check.
 */
import type { LibraryDatabase } from '../database';
import { createEmptyLibrarySnapshot } from '../records';
import {
  createAssetCollection,
  createGuideCollection,
  createPlaylistCollection,
  createProviderCollection,
  createSeriesCollection,
} from './collections';
import { defaultStorageOptions } from './keys';
import { createLibraryStore } from './libraryStore';
import { createLibraryState, type KeyValueLibraryOptions } from './state';

/** Stores each collection as one text. Used where IndexedDB is missing or can't be opened. */
export function createJsonKeyValueLibraryDatabase(options: KeyValueLibraryOptions): LibraryDatabase {
  // Fields that are given override the defaults, so `{ version: 3 }` alone keeps the default
  // namespace.
  const storage = { ...defaultStorageOptions, ...options.storage };
  const state = createLibraryState(options.adapter, storage, options.migrations);
  const collections = {
    providers: createProviderCollection(state),
    playlists: createPlaylistCollection(state),
    assets: createAssetCollection(state),
    series: createSeriesCollection(state),
    guides: createGuideCollection(state),
  };
  return {
    adapter: options.adapter,
    storage,
    ...collections,
    libraryStore: createLibraryStore(state, collections),
    getLayout: async () => 'key-value',
    listLocks: state.listLocks,
    changeLocks: state.changeLocks,
    exportSnapshot: () => state.withState(),
    // Ignores the stored state and replaces every collection. A missing snapshot therefore empties
    // the library.
    importSnapshot: (snapshot) => state.withMutableState(() => snapshot ?? createEmptyLibrarySnapshot()),
  };
}
