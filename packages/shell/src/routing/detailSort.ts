import type { ContentType, LibrarySortOption } from '@qelvo/library';

/** Films and series can be sorted. Channels always keep their provider's order. */
export const isAutomaticDetailSortEnabledForRoute = (type: ContentType) => type !== 'live';

export const resolvePlaylistItemSortOptionForRoute = (input: {
  readonly routeType: ContentType;
  readonly appliedSortOption?: LibrarySortOption | null;
}) =>
  isAutomaticDetailSortEnabledForRoute(input.routeType) ? (input.appliedSortOption ?? undefined) : undefined;
