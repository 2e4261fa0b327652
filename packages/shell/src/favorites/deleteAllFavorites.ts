import type { Locale } from '@qelvo/i18n';
import {
  appLibraryDatabase,
  appUserStateStore,
  backfillFavoriteSeriesSourceContext,
  contentTypes,
  defaultFavoritePlaylists,
  ensureDefaultFavoritePlaylists,
} from '@qelvo/library';

/**
 * Deletes all favourites and their playlists, and creates the three default playlists again. Locked playlists
 * that the user has created stay, but are then empty.
 */
export async function deleteAllFavorites(locale: Locale) {
  const { playlists, libraryStore } = appLibraryDatabase;
  // Deletes the favourites by type and not by playlist. Older versions deleted playlists but left their
  // favourites in the library.
  for (const type of contentTypes) await libraryStore.replaceAssetsForProviderAndType(null, type, []);
  await libraryStore.replaceSeriesForProvider(null, []);
  for (const { id, isProtected } of await playlists.listFavorites()) {
    const isDefault = defaultFavoritePlaylists.some((each) => each.id === id);
    if (isDefault || !isProtected) await playlists.remove(id);
  }
  await appUserStateStore.clearFavorites();
  await ensureDefaultFavoritePlaylists({ locale });
  await backfillFavoriteSeriesSourceContext();
}
