import type { AppRoute, ScreenName } from '../contracts';
import { parseRouteFromHash, ROUTE_SOURCE_SEARCH, resolveScreen } from './routeHash';
import { isDetailRoute, isTrailerRoute, resolveParentRoute } from './routeRules';

/** The area of the shell that has the focus: the sidebar, or the screen beside it. */
export type ShellFocusArea = 'sidebar' | 'content';

/** The current route, and the state of the interface that belongs to it. */
export interface RouteState {
  /**
   * The current location hash. While a trailer plays, it names the trailer, but `route` is the route of the
   * page beneath.
   */
  readonly hash: string;
  readonly route: AppRoute;
  readonly screen: ScreenName;
  readonly focusArea: ShellFocusArea;
  readonly isFullEpgMode: boolean;
  /** The location hash of the trailer that plays above the page, or null. */
  readonly trailerHash: string | null;
  /** True if `navigateTo` has opened this route. False after a reload or a step in the window's history. */
  readonly isAskedFor: boolean;
  /** The id of the playlist that the browse screen has open, or null. */
  readonly openedPlaylistId: string | null;
  /**
   * The id of the playlist that the browse screen is about to open, or null. The header already shows its
   * name.
   */
  readonly awaitedPlaylistId: string | null;
  /** The text of the sidebar's search box, for which the Search screen shows results. */
  readonly searchQuery: string;
  /**
   * The text of the header's search box. It belongs to the list in which it was typed, and is cleared when a
   * playlist opens or closes.
   */
  readonly listSearch: string;
}

const historyHash = '#/history';

/** Qelvo has no home page. History is shown instead. */
const resolveShownHash = (hash: string) => (parseRouteFromHash(hash).type === 'home' ? historyHash : hash);

export function createRouteState(hash: string): RouteState {
  const shown = resolveShownHash(hash);
  const named = parseRouteFromHash(shown);
  const route = isTrailerRoute(named) ? resolveParentRoute(named) : named;
  return {
    hash: shown,
    route,
    screen: resolveScreen(route.type),
    focusArea: 'content',
    isFullEpgMode: false,
    trailerHash: isTrailerRoute(named) ? shown : null,
    isAskedFor: false,
    openedPlaylistId: null,
    awaitedPlaylistId: route.playlistId ?? null,
    searchQuery: route.query ?? '',
    listSearch: '',
  };
}

export function applyHash(state: RouteState, hash: string): RouteState {
  const next = createRouteState(hash);
  const searchQuery = next.searchQuery || (keepsSearchQuery(next.route) ? state.searchQuery : '');
  // A trailer only opens above a page that is already shown, never together with a new screen.
  if (next.screen !== state.screen) return { ...next, searchQuery, trailerHash: null };
  const { playlistId, assetId } = next.route;
  // The trailer plays above the page of its film or series, so the state of the page stays as it is.
  if (next.trailerHash && assetId === state.route.assetId) {
    return { ...state, hash: next.hash, trailerHash: next.trailerHash, isAskedFor: false };
  }
  const openedPlaylistId = playlistId || assetId ? state.openedPlaylistId : null;
  const awaitedPlaylistId = playlistId === state.awaitedPlaylistId ? playlistId : null;
  const listSearch = playlistId === state.route.playlistId ? state.listSearch : '';
  return { ...next, searchQuery, openedPlaylistId, awaitedPlaylistId, listSearch };
}

/**
 * True for Search, for what was opened from Search, and for every page of a film or series. The search text is
 * kept there, so that Search still has it after Back.
 */
const keepsSearchQuery = (route: AppRoute) =>
  route.type === 'search' || route.source === ROUTE_SOURCE_SEARCH || isDetailRoute(route);
