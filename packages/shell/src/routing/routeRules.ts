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

/** Where Back leads. Only "home" is its own parent. */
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
        return resultPage(source) ?? createRoute({ type, playlistId, assetId, source });
      if (assetId) return resultPage(source) ?? createRoute({ type, playlistId, source });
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

/** Search and History open single items, so Back from an item returns to them at once. */
function resultPage(source: AppRoute['source']): AppRoute | null {
  return source === ROUTE_SOURCE_SEARCH || source === ROUTE_SOURCE_HISTORY ? { type: source } : null;
}

/** Favorites opens playlists: an item in one of them first leads back to its playlist. */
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

/** Whether a route only opens a playlist, without an item. History stores such a route as a visit. */
export const isPlaylistVisitRoute = (route: AppRoute) =>
  isBrowseAppRoute(route.type) &&
  Boolean(route.playlistId) &&
  !route.assetId &&
  !route.isPlayer &&
  !route.isEpgView &&
  !route.isEpisodes &&
  !route.isTrailer;
