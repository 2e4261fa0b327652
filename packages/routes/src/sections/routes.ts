import { appLibraryDatabase, type ContentType } from '@qelvo/library';
import { type AppRoute, createRoute, getSavedRouteAppRoute } from '@qelvo/shell';
import type { PageName } from './contracts';

const itemRoutes = {
  live: { type: 'live', isPlayer: true },
  movie: { type: 'movie-detail' },
  serie: { type: 'series-detail' },
} as const;

export const buildPlaylistRoute = (source: PageName, type: ContentType, playlistId: string): AppRoute => ({
  type: getSavedRouteAppRoute(type),
  playlistId,
  source,
});

/** Returns the route that plays a channel, or that shows the page of a film or a series. */
export async function resolveItemRoute(
  source: PageName,
  type: ContentType,
  { assetId, playlistId }: Pick<AppRoute, 'assetId' | 'playlistId'>,
): Promise<AppRoute> {
  // Leaves out the id of a deleted playlist. Live TV would look for the channel in that playlist and play
  // nothing.
  const isGone = type === 'live' && playlistId && !(await appLibraryDatabase.playlists.getById(playlistId));
  return createRoute({ ...itemRoutes[type], assetId, playlistId: isGone ? null : playlistId, source });
}
