/*
 * Decides which sort option applies to a playlist's items, leaving live playlists out.
 */
import type { ContentType, LibrarySortOption } from '@qelvo/library';

export const isAutomaticDetailSortEnabledForRoute = (type: ContentType) => type !== 'live';

/**
 * Returns undefined for live even if an option was applied, and turns null into undefined.
 */
export const resolvePlaylistItemSortOptionForRoute = (input: {
  readonly routeType: ContentType;
  readonly appliedSortOption?: LibrarySortOption | null;
}) =>
  isAutomaticDetailSortEnabledForRoute(input.routeType) ? (input.appliedSortOption ?? undefined) : undefined;
