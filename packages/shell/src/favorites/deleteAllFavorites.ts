import type { Locale } from '@qelvo/i18n';
import {
  appLibraryDatabase,
  appUserStateStore,
  backfillFavoriteSeriesSourceContext,
  ensureDefaultFavoritePlaylists,
} from '@qelvo/library';

/**
 * Empties every favourite playlist and removes those that aren't locked, then makes the three default ones
 * anew. A failure stops it where it is; what is gone stays gone.
 */
export async function deleteAllFavorites(locale: Locale) {
  const { playlists, libraryStore } = appLibraryDatabase;
  for (const { id, type, isProtected } of await playlists.listFavorites()) {
    await libraryStore.deleteAssetsForPlaylist(id, type);
    await libraryStore.deleteEpisodesForSeriesInPlaylist(id);
    await libraryStore.deleteSeriesForPlaylist(id);
    if (!isProtected) await playlists.remove(id);
  }
  await appUserStateStore.clearFavorites();
  await ensureDefaultFavoritePlaylists({ locale });
  await backfillFavoriteSeriesSourceContext();
}
