import type { AppRoute, AppRouteType } from '../contracts';
import { parseRouteFromHash, ROUTE_SOURCE_SEARCH, resolveScreenRoute } from './routeHash';
import { isDetailRoute, isTrailerRoute } from './routeRules';

/** Which area of the shell owns the keys. */
export type ShellFocusArea = 'sidebar' | 'content';

/** Where the interface stands. Whatever belongs to one route ends when that route is left. */
export interface RouteState {
  /** The location hash as last applied or written, and what it says; for a trailer, the page beneath it. */
  readonly hash: string;
  readonly address: AppRoute;
  /** The screen in view. */
  readonly route: AppRouteType;
  readonly focusArea: ShellFocusArea;
  readonly isFullEpgMode: boolean;
  /** The trailer that plays above the page. */
  readonly trailerHash: string | null;
  /** A screen has asked for the address: it was not typed, restored, or reached by a step back or forward. */
  readonly isAskedFor: boolean;
  /** The playlist that the browse screen says it has open. */
  readonly openedPlaylistId: string | null;
  /** The playlist that the address named as its screen came into view, until that says what it has open. */
  readonly awaitedPlaylistId: string | null;
  /** The text of the sidebar's search box, which the Search page answers. */
  readonly searchQuery: string;
  readonly listSearch: ListSearch;
}

export interface ListSearch {
  readonly isActive: boolean;
  readonly query: string;
}

export const closedListSearch: ListSearch = { isActive: false, query: '' };

const historyHash = '#/history';

/** The desktop has no home page: History takes its place. */
const resolveShownHash = (hash: string) => (parseRouteFromHash(hash).type === 'home' ? historyHash : hash);

export function createRouteState(hash: string): RouteState {
  const shown = resolveShownHash(hash);
  const address = parseRouteFromHash(shown);
  return {
    hash: shown,
    address,
    route: resolveScreenRoute(address.type),
    focusArea: 'content',
    isFullEpgMode: false,
    trailerHash: isTrailerRoute(address) ? shown : null,
    isAskedFor: false,
    openedPlaylistId: null,
    awaitedPlaylistId: address.playlistId ?? null,
    searchQuery: address.query ?? '',
    listSearch: closedListSearch,
  };
}

export function applyHash(state: RouteState, hash: string): RouteState {
  const next = createRouteState(hash);
  const searchQuery = next.searchQuery || (keepsSearchQuery(next.address) ? state.searchQuery : '');
  // A trailer belongs to a page already in view, so it doesn't open together with one.
  if (next.route !== state.route) return { ...next, searchQuery, trailerHash: null };
  const { playlistId, assetId } = next.address;
  // The page waits beneath its trailer as it is, also one that stands without the playlist that the trailer names.
  if (next.trailerHash && assetId === state.address.assetId) {
    return { ...state, hash: next.hash, trailerHash: next.trailerHash, isAskedFor: false };
  }
  const openedPlaylistId = playlistId || assetId ? state.openedPlaylistId : null;
  const awaitedPlaylistId = playlistId === state.awaitedPlaylistId ? playlistId : null;
  return { ...next, searchQuery, openedPlaylistId, awaitedPlaylistId, listSearch: state.listSearch };
}

/** What was opened from Search keeps the query for the way back. */
const keepsSearchQuery = (address: AppRoute) =>
  address.type === 'search' || address.source === ROUTE_SOURCE_SEARCH || isDetailRoute(address);
