import type { ContentType } from '@qelvo/library';
import { type AppRoute, createRoute, parseRouteFromHash } from '@qelvo/shell';

export const browseRouteTypes = { live: 'live', movie: 'movies', serie: 'series' } as const;

const readCurrentRoute = () => parseRouteFromHash(window.location.hash);

/** The route of a playlist or an item. It keeps `source`, the page that the person came from. */
export const buildBrowseRoute = (routeType: ContentType, playlistId: string, assetId?: string): AppRoute =>
  createRoute({ type: browseRouteTypes[routeType], playlistId, assetId, source: readCurrentRoute().source });
