import { createJsonLibraryDatabase } from './createLibrary';
import { createBrowserStorageAdapter } from './storage/browserAdapter';
import { createUserStateStore } from './userState';
import { createLibraryWrites, type PlaylistMaterialization } from './writes/libraryWrites';

let hasLostData = false;

export const appStorageAdapter = createBrowserStorageAdapter({
  onDataLoss() {
    hasLostData = true;
  },
});
export const appLibraryDatabase = createJsonLibraryDatabase({ adapter: appStorageAdapter });
export const appUserStateStore = createUserStateStore({ adapter: appStorageAdapter, historyLimit: 12 });

let catalog: PlaylistMaterialization | undefined;
export const provideCatalogMaterialization = (service: PlaylistMaterialization) => {
  catalog = service;
};

/** All edits go through this object, so that they run one at a time and continue when a screen closes. */
export const appLibraryWrites = createLibraryWrites({
  library: appLibraryDatabase,
  getCatalog: () => catalog,
});
export const {
  ensureDefaultFavoritePlaylists,
  copyPlaylistSnapshotToFavorites,
  backfillFavoriteSeriesSourceContext,
} = appLibraryWrites;

/**
 * True if the stored library can't be opened, or if it was damaged and is now empty. Without this check, the
 * app would look newly installed.
 */
export const isAppLibraryUnreadable = async () =>
  (await appLibraryDatabase.getLayout()) === 'fallback' || hasLostData;
