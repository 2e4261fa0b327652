import type { Locale } from '@qelvo/i18n';
import { appUserStateStore, appLibraryWrites as writes } from '@qelvo/library';

/**
 * Deletes all favourites and their playlists, and creates the three default playlists again. Locked playlists
 * that the user has created stay, but are then empty.
 */
export async function deleteAllFavorites(locale: Locale) {
  await writes.removeAllFavorites();
  await appUserStateStore.clearFavorites();
  await writes.ensureDefaultFavoritePlaylists({ locale });
  await writes.backfillFavoriteSeriesSourceContext();
}
