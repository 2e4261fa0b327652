import type { ContentType } from '@qelvo/library';
import { type AppRoute, createRoute, parseRouteFromHash, resolveParentRoute } from '@qelvo/shell';

export const browseRouteTypes = { live: 'live', movie: 'movies', serie: 'series' } as const;

export const readCurrentRoute = () => parseRouteFromHash(window.location.hash);

/** The route of a playlist or an item. It keeps `source`, the page that the person came from. */
export const buildBrowseRoute = (routeType: ContentType, playlistId: string, assetId?: string): AppRoute =>
  createRoute({ type: browseRouteTypes[routeType], playlistId, assetId, source: readCurrentRoute().source });

/**
 * Like `resolveParentRoute`, but never returns the home page while a playlist is open. Instead, Back leads
 * from a detail page to that playlist, and from the playlist to the list of playlists.
 */
export function resolveBrowseParentRouteWithPlaylistFallback(
  currentRoute: AppRoute,
  routeType: ContentType,
  openedPlaylistId: string | null,
): AppRoute {
  const parent = resolveParentRoute(currentRoute);
  if (parent.type !== 'home' || !openedPlaylistId) return parent;
  const { source } = currentRoute;
  const isDirect = currentRoute.type === 'movie-detail' || currentRoute.type === 'series-detail';
  return createRoute({
    type: browseRouteTypes[routeType],
    playlistId: isDirect ? openedPlaylistId : null,
    source,
  });
}
