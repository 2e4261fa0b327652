import { floorPositive } from '@qelvo/common';
import type { SavedReference } from '@qelvo/library';
import type { PlaybackProgressSnapshot, PlaybackSession } from './contracts';

/** A playback that comes this close to its end counts as complete. */
const playbackCompletionWindowSeconds = 15;

/**
 * Instead of the film, some servers send a video with a notice such as "Too many connections". It is shorter
 * than this.
 */
const longestNoticeSeconds = 180;

/** Returns whether a stream of this length is a notice, and not the film that was to start at `position`. */
export const isNotice = (length: number | null, position: number) =>
  length !== null && length < Math.min(position, longestNoticeSeconds);

/** Returns whole seconds, or null for anything that isn't a time above 0. */
export const resolvePlaybackTime = floorPositive;

export const createPlaybackProgressSnapshot = (
  currentTime: unknown,
  duration: unknown,
  completed = false,
): PlaybackProgressSnapshot => ({
  currentTime: resolvePlaybackTime(currentTime) ?? 0,
  duration: resolvePlaybackTime(duration),
  completed,
  updatedAt: new Date().toISOString(),
});

export function isPlaybackComplete({ currentTime, duration, completed }: PlaybackProgressSnapshot) {
  if (completed) return true;
  const position = resolvePlaybackTime(currentTime);
  const length = resolvePlaybackTime(duration);
  if (!position || !length) return false;
  return position >= Math.max(length - playbackCompletionWindowSeconds, 1);
}

/**
 * Returns the reference with this progress. After a completed playback, the next one starts at the beginning.
 */
export function applyPlaybackProgress(
  reference: SavedReference,
  progress: PlaybackProgressSnapshot,
): SavedReference {
  const updatedAt = progress.updatedAt ?? new Date().toISOString();
  const position = resolvePlaybackTime(progress.currentTime);
  const length = resolvePlaybackTime(progress.duration);
  if (isNotice(length, reference.playbackPosition ?? 0)) return { ...reference, updatedAt };
  return {
    ...reference,
    playbackPosition: isPlaybackComplete(progress) ? null : position || null,
    playbackDuration: length,
    updatedAt,
  };
}

/** Returns the position to which a seek leads. A seek past the end leads to one second before the end. */
export function clampPlaybackPosition(duration: number | null, nextTime: number) {
  const next = resolvePlaybackTime(nextTime) ?? 0;
  const length = resolvePlaybackTime(duration);
  return length === null ? next : Math.min(next, Math.max(length - 1, 0));
}

export const canSeekPlayback = (session: Pick<PlaybackSession, 'isLive'>) => !session.isLive;

export const padTwoDigits = (value: number) => String(value).padStart(2, '0');

/** Returns a time such as "0:42", "5:07" or "1:05:07". */
export function formatPlaybackClock(value: unknown) {
  const total = resolvePlaybackTime(value) ?? 0;
  const hours = Math.floor(total / 3600);
  const minutes = Math.floor((total % 3600) / 60);
  const seconds = padTwoDigits(total % 60);
  return hours > 0 ? `${hours}:${padTwoDigits(minutes)}:${seconds}` : `${minutes}:${seconds}`;
}
