import { warn } from '@qelvo/common';
import type { Translator } from '@qelvo/i18n';
import { defaultFavoritePlaylists, type LibraryDatabase, type PlaylistMaterialization } from '@qelvo/library';
import { leaveLocks } from '../parental/protection';
import { resolveFailureCauseKey } from '../toasts/failures';
import { pushAppToast } from '../toasts/requests';

/**
 * When a playlist is first opened, its items are written in the background. This write must end before an
 * edit, or it would overwrite the edit.
 */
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
 * Removes a playlist, and also its items if the user has created the playlist. Otherwise, the items stay in
 * the library, still locked if the playlist was locked.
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
  // Copying a playlist can fail because of its provider, from which the items may have to be fetched first.
  const key = resolveFailureCauseKey(error) ?? 'desktop.download.error.file-operation';
  pushAppToast({ message: t(key), tone: 'error', durationMs: 4000 });
}
