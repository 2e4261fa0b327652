import { createJsonLibraryDatabase } from './createLibrary';
import { createFavoritePlaylistService } from './favorites/service';
import { createBrowserStorageAdapter } from './storage/browserAdapter';
import { createUserStateStore } from './userState';

// Made in this order: each takes the ones before it.
export const appStorageAdapter = createBrowserStorageAdapter();
export const appLibraryDatabase = createJsonLibraryDatabase({ adapter: appStorageAdapter });
export const appUserStateStore = createUserStateStore({ adapter: appStorageAdapter, historyLimit: 12 });

export const {
  provideCatalogMaterialization,
  ensureDefaultFavoritePlaylists,
  copyPlaylistSnapshotToFavorites,
  backfillFavoriteSeriesSourceContext,
} = createFavoritePlaylistService(appLibraryDatabase);
