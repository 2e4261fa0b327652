import { createJsonLibraryDatabase } from './create-library';
import { createFavoritePlaylistService } from './favorites/service';
import { createBrowserStorageAdapter } from './storage/browser-adapter';
import { createUserStateStore } from './user-state';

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
