import type { Locale } from '@qelvo/i18n';
import {
  appLibraryDatabase,
  appUserStateStore,
  backfillFavoriteSeriesSourceContext,
  defaultFavoritePlaylists,
  ensureDefaultFavoritePlaylists,
} from '@qelvo/library';

/**
 * Empties every favourite playlist and removes those that aren't locked, then makes the three default ones
 * anew, without a lock: there is nothing left in them to hide. A failure stops it where it is; what is gone stays gone.
 */
export async function deleteAllFavorites(locale: Locale) {
  const { playlists, libraryStore } = appLibraryDatabase;
  for (const { id, type, isProtected } of await playlists.listFavorites()) {
    await libraryStore.deleteAssetsForPlaylist(id, type);
    await libraryStore.deleteEpisodesForSeriesInPlaylist(id);
    await libraryStore.deleteSeriesForPlaylist(id);
    const isDefault = defaultFavoritePlaylists.some((each) => each.id === id);
    if (isDefault || !isProtected) await playlists.remove(id);
  }
  await appUserStateStore.clearFavorites();
  await ensureDefaultFavoritePlaylists({ locale });
  await backfillFavoriteSeriesSourceContext();
}
