import { warn } from '@qelvo/common';
import type { Translator } from '@qelvo/i18n';
import { defaultFavoritePlaylists, type LibraryDatabase, type PlaylistMaterialization } from '@qelvo/library';
import { leaveLocks } from '../parental/protection';
import { resolveFailureCauseKey } from '../toasts/failures';
import { pushAppToast } from '../toasts/requests';

// What the header's edits have in common with those of the lists.

/** A playlist that was just opened for the first time is still being written, as the provider sent it. */
export async function waitForFirstWrite(
  playlistId: string,
  { playlists, providers }: LibraryDatabase,
  catalog: PlaylistMaterialization,
) {
  const playlist = await playlists.getById(playlistId);
  const provider = playlist?.providerId ? await providers.getById(playlist.providerId) : null;
  if (playlist && provider) await catalog.waitForPlaylistItemsPersistence(provider, playlist);
}

const isDefault = (playlistId: string) => defaultFavoritePlaylists.some(({ id }) => id === playlistId);

/**
 * The copies in a list of the person's own go with it. Other items stay in the library and take over its lock: a
 * provider's are still found by a search, and a default list comes back.
 */
export async function removeStoredPlaylist(playlistId: string, library: LibraryDatabase) {
  const { playlists, libraryStore } = library;
  const playlist = await playlists.getById(playlistId);
  if (playlist?.providerId === null && !isDefault(playlistId)) {
    await libraryStore.deleteAssetsForPlaylist(playlistId, playlist.type);
    await libraryStore.deleteEpisodesForSeriesInPlaylist(playlistId);
    await libraryStore.deleteSeriesForPlaylist(playlistId);
  }
  await playlists.remove(playlistId);
  await leaveLocks([playlistId], library);
}

export function reportFailedEdit(error: unknown, t: Translator) {
  warn('Failed to edit the library', error);
  // Copying a playlist may have to fetch it first.
  const key = resolveFailureCauseKey(error) ?? 'desktop.download.error.file-operation';
  pushAppToast({ message: t(key), tone: 'error', durationMs: 4000 });
}
