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
  // A built-in icon has a name instead of a URL, and nothing may be loaded from that name.
  imageUrl: (!playlist.isSystemIcon && playlist.iconUrl) || null,
  playlistId: playlist.id,
  seriesId: null,
  playbackUrl: null,
  playbackPosition: null,
  playbackDuration: null,
  updatedAt: new Date().toISOString(),
});
