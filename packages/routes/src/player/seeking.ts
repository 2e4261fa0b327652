export const seekStepSeconds = 10;

export interface PlaybackSeek {
  readonly targetTime: number;
  /** `targetTime` minus the current time. */
  readonly deltaSeconds: number;
}

interface PointerSeekInput {
  readonly clientX: number;
  readonly trackLeft: number;
  readonly trackWidth: number;
  readonly currentTime: number;
  readonly duration: number | null;
}

/**
 * Returns the seek for a press on the progress track, or null when the duration or the track's width is
 * unknown.
 */
export function resolvePlaybackPointerSeekTarget(input: PointerSeekInput): PlaybackSeek | null {
  const { clientX, trackLeft, trackWidth, currentTime, duration } = input;
  const ratio = (clientX - trackLeft) / trackWidth;
  if (!Number.isFinite(ratio) || !(trackWidth > 0) || !duration || !(duration > 0)) return null;
  const targetTime = Math.min(Math.max(ratio, 0), 1) * duration;
  return { targetTime, deltaSeconds: targetTime - currentTime };
}
