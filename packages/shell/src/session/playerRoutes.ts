import type { AppRoute } from '../contracts';
import { createRoute } from '../routing/routeHash';
import { isPlayerRoute, resolveParentRoute } from '../routing/routeRules';

/** The address of another channel chosen while one plays, or null where the address names no channels. */
export function resolveLivePlayerRouteSync(input: {
  readonly current: AppRoute;
  readonly referenceId: string;
  readonly referencePlaylistId: string | null;
}): AppRoute | null {
  const { current } = input;
  const assetId = input.referenceId.trim();
  if (current.type !== 'live' || !assetId) return null;
  // A channel played without its playlist stays so: its neighbours are those of the list it came from.
  const playlistId = current.playlistId || (current.isPlayer ? null : input.referencePlaylistId);
  return createRoute({ type: 'live', playlistId, assetId, isPlayer: true, source: current.source });
}

export type PlaybackCloseUnwind =
  { readonly type: 'history-back' } | { readonly type: 'navigate'; readonly route: AppRoute };

/** How a player that has its own address is left; null when the page beneath is already the right one. */
export function resolvePlaybackCloseUnwind(
  current: AppRoute,
  historyLength: number,
): PlaybackCloseUnwind | null {
  if (!isPlayerRoute(current)) return null;
  if (historyLength > 1) return { type: 'history-back' };
  return { type: 'navigate', route: resolveParentRoute(current) };
}
