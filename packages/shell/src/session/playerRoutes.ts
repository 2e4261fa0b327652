import type { AppRoute } from '../contracts';
import { createRoute } from '../routing/routeHash';
import { isPlayerRoute, resolveParentRoute } from '../routing/routeRules';

/** Returns the route for a channel that is chosen while another one plays, or null outside Live TV. */
export function resolveLivePlayerRouteSync(input: {
  readonly current: AppRoute;
  readonly referenceId: string;
  readonly referencePlaylistId: string | null;
}): AppRoute | null {
  const { current } = input;
  const assetId = input.referenceId.trim();
  if (current.type !== 'live' || !assetId) return null;
  // If the player was opened without a playlist, for example from Search, the new route has none either.
  const playlistId = current.playlistId || (current.isPlayer ? null : input.referencePlaylistId);
  return createRoute({ type: 'live', playlistId, assetId, isPlayer: true, source: current.source });
}

export type PlaybackCloseUnwind =
  { readonly type: 'history-back' } | { readonly type: 'navigate'; readonly route: AppRoute };

/** Returns how to leave the player's route when the player closes, or null if `current` is another route. */
export function resolvePlaybackCloseUnwind(
  current: AppRoute,
  historyLength: number,
): PlaybackCloseUnwind | null {
  if (!isPlayerRoute(current)) return null;
  if (historyLength > 1) return { type: 'history-back' };
  return { type: 'navigate', route: resolveParentRoute(current) };
}
