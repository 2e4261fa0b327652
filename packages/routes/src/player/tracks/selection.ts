import { isPlaybackTrackSelectable, type PlaybackTrack } from '@qelvo/playback';

interface SelectionOptions {
  /** True for subtitles, which can be turned off. Sound can't. */
  readonly allowEmptySelection?: boolean;
  /** The track that was just chosen. The engine may not report it as enabled yet. */
  readonly preferredTrackId?: string | null;
}

/** Returns the same tracks, with at most one of them enabled. */
export function normalizeSinglePlaybackTrackSelection(
  tracks: readonly PlaybackTrack[],
  { allowEmptySelection, preferredTrackId }: SelectionOptions = {},
): PlaybackTrack[] {
  const selectable = tracks.filter(isPlaybackTrackSelectable);
  const chosen =
    selectable.find(({ id }) => id === preferredTrackId) ??
    selectable.find(({ enabled }) => enabled) ??
    (allowEmptySelection ? undefined : selectable[0]);
  return tracks.map((track) => ({ ...track, enabled: track === chosen }));
}
