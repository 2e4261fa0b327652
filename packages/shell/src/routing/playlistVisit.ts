import type { Playlist, SavedReference } from '@qelvo/library';

/** The history entry of a visited playlist. A second visit replaces the first. */
export const buildPlaylistVisitHistoryReference = (playlist: Playlist): SavedReference => ({
  id: playlist.id,
  providerId: playlist.providerId ?? 'unknown',
  routeType: playlist.type,
  kind: 'playlist',
  remoteId: Number.isFinite(playlist.xtreamId) ? Math.trunc(playlist.xtreamId) : 0,
  title: playlist.name,
  subtitle: null,
  // The `iconUrl` of a built-in icon is only a name, and can't be loaded as a picture.
  imageUrl: (!playlist.isSystemIcon && playlist.iconUrl) || null,
  playlistId: playlist.id,
  seriesId: null,
  playbackUrl: null,
  playbackPosition: null,
  playbackDuration: null,
  updatedAt: new Date().toISOString(),
});
