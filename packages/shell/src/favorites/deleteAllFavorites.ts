import type { Locale } from '@qelvo/i18n';
import {
  appLibraryDatabase,
  appUserStateStore,
  backfillFavoriteSeriesSourceContext,
  defaultFavoritePlaylists,
  ensureDefaultFavoritePlaylists,
} from '@qelvo/library';

/**
 * Empties every favourite playlist, removes those that aren't locked, and creates the three default ones
 * again without a lock, because they are empty. A failure stops this halfway and restores nothing.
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
