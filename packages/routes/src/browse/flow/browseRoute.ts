import type { ContentType } from '@qelvo/library';
import { type AppRoute, createRoute, getSavedRouteAppRoute, parseRouteFromHash } from '@qelvo/shell';

/**
 * The route of a playlist or an item, or of the list of playlists if `playlistId` is null. It keeps `source`, the
 * page that the person came from.
 */
export const buildBrowseRoute = (
  routeType: ContentType,
  playlistId: string | null,
  assetId?: string,
): AppRoute =>
  createRoute({
    type: getSavedRouteAppRoute(routeType),
    playlistId,
    assetId,
    source: parseRouteFromHash(window.location.hash).source,
  });
