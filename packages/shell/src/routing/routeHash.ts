import { type AppRoute, type AppRouteType, routeOrder, type ScreenName } from '../contracts';

/** Values of a route's `source`: the screen from which the route was opened, and to which Back returns. */
export const ROUTE_SOURCE_SEARCH = 'search';
export const ROUTE_SOURCE_FAVORITES = 'favorites';
export const ROUTE_SOURCE_HISTORY = 'history';
export const ROUTE_SOURCE_SETTINGS = 'settings';

export const isAppRoute = (value: unknown): value is AppRouteType =>
  routeOrder.includes(value as AppRouteType);

/** Returns the route without its empty fields, so that equal routes have equal fields. */
export function createRoute(route: AppRoute): AppRoute {
  const set = Object.entries(route).filter(([, value]) => value !== null && value !== undefined);
  return Object.fromEntries(
    set.filter(([, value]) => value !== '' && value !== false),
  ) as unknown as AppRoute;
}

/** Returns the route that a location hash names, or "home" if it names none. */
export function parseRouteFromHash(hash: string): AppRoute {
  const [first = '', ...segments] = hash.replace(/^#\/?/, '').trim().split('/');
  const type = first.toLowerCase();
  const after = (index: number) => segments[index + 1];
  const firstSource = segments.includes('source') ? after(segments.indexOf('source')) : null;
  const lastSource = segments.includes('source') ? after(segments.lastIndexOf('source')) : null;
  const [one, two, three, four, five] = segments;

  switch (type) {
    case 'live-player':
      return createRoute({ type: 'live', isPlayer: true, assetId: one, source: firstSource });
    case 'live': {
      const hasAsset = two !== 'player' && two !== 'epgview' && two !== 'source';
      const mode = two === 'player' || two === 'epgview' ? two : three;
      return createRoute({
        type,
        playlistId: one,
        assetId: hasAsset ? two : null,
        isPlayer: mode === 'player',
        isEpgView: mode === 'epgview',
        source: lastSource,
      });
    }
    case 'movies':
    case 'series': {
      const assetId = two === 'source' ? null : two;
      const mode = assetId ? three : null;
      const isEpisodes = type === 'series' && mode === 'episodes';
      const season = isEpisodes && four === 'season' ? Number(five) : Number.NaN;
      return createRoute({
        type,
        playlistId: one,
        assetId,
        isPlayer: mode === 'player',
        isEpisodes,
        seasonNumber: Number.isFinite(season) ? season : null,
        isTrailer: mode === 'trailer',
        trailerId: mode === 'trailer' ? four : null,
        source: type === 'series' ? lastSource : firstSource,
      });
    }
    case 'movie-detail':
    case 'series-detail':
      return createRoute({
        type,
        assetId: one,
        playlistId: segments.includes('playlist') ? after(segments.indexOf('playlist')) : null,
        source: firstSource,
      });
    case 'search':
      return createRoute({ type, query: one && decodeQuery(one) });
    case 'providers':
      return createRoute({ type, source: firstSource });
    case 'settings':
      return createRoute({ type, panel: one === 'drive' ? 'drive' : null });
    default:
      return { type: isAppRoute(type) ? type : 'home' };
  }
}

/** If a person has typed the hash, its encoding can be wrong. Then the text is used as it is. */
function decodeQuery(segment: string) {
  try {
    return decodeURIComponent(segment);
  } catch {
    return segment;
  }
}

/** Returns the location hash of a route, without the leading "#/". */
export function buildHashFromRoute(route: AppRoute): string {
  const { type, playlistId, assetId } = route;
  const source = route.source ? `/source/${route.source}` : '';
  const asset = assetId ? `/${assetId}` : '';

  switch (type) {
    case 'live':
      if (!playlistId) return route.isPlayer && assetId ? `live-player/${assetId}${source}` : type;
      return `${type}/${playlistId}${asset}${liveMode(route)}${source}`;
    case 'movies':
    case 'series':
      // Search can find a title whose playlist isn't in the library. Its route has no playlist, but must still
      // name the trailer.
      if (!playlistId && !route.isTrailer) return type;
      return `${type}/${playlistId ?? ''}${asset}${assetId ? titleMode(route) : ''}${source}`;
    case 'movie-detail':
    case 'series-detail':
      return `${type}/${assetId ?? ''}${playlistId ? `/playlist/${playlistId}` : ''}${source}`;
    case 'search':
      return route.query ? `${type}/${encodeURIComponent(route.query)}` : type;
    case 'providers':
      return `${type}${source}`;
    case 'settings':
      return route.panel === 'drive' ? `${type}/drive` : type;
    default:
      return type;
  }
}

function liveMode({ isPlayer, isEpgView }: AppRoute) {
  if (isPlayer) return '/player';
  return isEpgView ? '/epgview' : '';
}

function titleMode({ type, isPlayer, isEpisodes, seasonNumber, isTrailer, trailerId }: AppRoute) {
  if (isPlayer) return '/player';
  if (isEpisodes && type === 'series') {
    const season = Math.trunc(Number(seasonNumber));
    return season > 0 && Number.isFinite(season) ? `/episodes/season/${season}` : '/episodes';
  }
  return isTrailer && trailerId ? `/trailer/${trailerId}` : '';
}

/** Returns the screen that shows a route. */
export function resolveScreen(type: AppRouteType): ScreenName {
  if (type === 'home') return 'history';
  if (type === 'movie-detail') return 'movies';
  return type === 'series-detail' ? 'series' : type;
}
