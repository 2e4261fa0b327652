import type { AppRoute, AppRouteType } from '../contracts';
import {
  createRoute,
  ROUTE_SOURCE_FAVORITES,
  ROUTE_SOURCE_HISTORY,
  ROUTE_SOURCE_SEARCH,
  ROUTE_SOURCE_SETTINGS,
} from './routeHash';

export const isBrowseAppRoute = (type: AppRouteType) =>
  type === 'live' || type === 'movies' || type === 'series';

/** Returns the route that Back leads to. Only "home" is its own parent. */
export function resolveParentRoute(route: AppRoute): AppRoute {
  const { type, playlistId, assetId, source } = route;
  const home: AppRoute = { type: 'home' };

  switch (type) {
    case 'live':
      if (route.isPlayer || route.isEpgView)
        return (
          resultPage(source) ?? createRoute({ type, playlistId, assetId: playlistId && assetId, source })
        );
      return playlistId ? (originPage(source) ?? { type }) : home;
    case 'movies':
    case 'series':
      if (route.isPlayer || route.isTrailer || route.isEpisodes)
        return createRoute({ type, playlistId, assetId, source });
      if (assetId) return createRoute({ type, playlistId, source });
      return playlistId ? (originPage(source) ?? { type }) : home;
    case 'movie-detail':
    case 'series-detail': {
      const browse = type === 'movie-detail' ? 'movies' : 'series';
      return originPage(source) ?? (playlistId ? createRoute({ type: browse, playlistId, source }) : home);
    }
    case 'settings':
      return route.panel === 'drive' ? { type } : home;
    case 'providers':
      return source === ROUTE_SOURCE_SETTINGS ? { type: 'settings' } : home;
    default:
      return home;
  }
}

/**
 * Returns the route of Search or History if the item was opened there, or else null. Back leads from such an
 * item straight to that screen.
 */
function resultPage(source: AppRoute['source']): AppRoute | null {
  return source === ROUTE_SOURCE_SEARCH || source === ROUTE_SOURCE_HISTORY ? { type: source } : null;
}

/** Like `resultPage`, but for playlists, which can also be opened from Favorites. */
function originPage(source: AppRoute['source']): AppRoute | null {
  return source === ROUTE_SOURCE_FAVORITES ? { type: source } : resultPage(source);
}

export function isDetailRoute(route: AppRoute) {
  if (route.type === 'movie-detail' || route.type === 'series-detail') return true;
  if (route.type !== 'movies' && route.type !== 'series') return false;
  return Boolean(route.assetId) && !route.isPlayer && !route.isEpisodes && !route.isTrailer;
}

export const isPlayerRoute = (route: AppRoute) => isBrowseAppRoute(route.type) && Boolean(route.isPlayer);

export const isTrailerRoute = (route: AppRoute) =>
  (route.type === 'movies' || route.type === 'series') && Boolean(route.isTrailer && route.trailerId);

/** Returns true if a route opens a playlist and no item in it. History stores such a route as a visit. */
export const isPlaylistVisitRoute = (route: AppRoute) =>
  isBrowseAppRoute(route.type) &&
  Boolean(route.playlistId) &&
  !route.assetId &&
  !route.isPlayer &&
  !route.isEpgView &&
  !route.isEpisodes &&
  !route.isTrailer;
