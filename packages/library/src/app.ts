import { createJsonLibraryDatabase } from './createLibrary';
import { createFavoritePlaylistService } from './favorites/service';
import { createBrowserStorageAdapter } from './storage/browserAdapter';
import { createUserStateStore } from './userState';

let hasLostData = false;

export const appStorageAdapter = createBrowserStorageAdapter({
  onDataLoss() {
    hasLostData = true;
  },
});
export const appLibraryDatabase = createJsonLibraryDatabase({ adapter: appStorageAdapter });
export const appUserStateStore = createUserStateStore({ adapter: appStorageAdapter, historyLimit: 12 });

export const {
  provideCatalogMaterialization,
  ensureDefaultFavoritePlaylists,
  copyPlaylistSnapshotToFavorites,
  backfillFavoriteSeriesSourceContext,
} = createFavoritePlaylistService(appLibraryDatabase);

/**
 * True if the stored library can't be opened, or if it was damaged and is now empty. Without this check, the
 * app would look newly installed.
 */
export const isAppLibraryUnreadable = async () =>
  (await appLibraryDatabase.getLayout()) === 'fallback' || hasLostData;
