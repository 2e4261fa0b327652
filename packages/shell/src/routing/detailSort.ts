import type { ContentType, LibrarySortOption } from '@qelvo/library';
import type { AppRouteType } from '../contracts';

/** Channels keep the order their provider gave them; films and series can be sorted. */
export const isAutomaticDetailSortEnabledForRoute = (type: ContentType) => type !== 'live';

export const resolvePlaylistItemSortOptionForRoute = (input: {
  readonly routeType: ContentType;
  readonly appliedSortOption?: LibrarySortOption | null;
}) =>
  isAutomaticDetailSortEnabledForRoute(input.routeType) ? (input.appliedSortOption ?? undefined) : undefined;

export const shouldShowDetailSortModalAction = (input: {
  readonly route: AppRouteType;
  readonly hasOpenedPlaylist: boolean;
  readonly suppressBrowseActions: boolean;
}) =>
  input.hasOpenedPlaylist &&
  !input.suppressBrowseActions &&
  (input.route === 'movies' || input.route === 'series');
