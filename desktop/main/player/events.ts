import type { NativePlayerEvent, NativePlayerTrack } from '@qelvo/bridge';
import { isRecord } from '@qelvo/common';
import { isTrackId, isTrackKind } from './requests';

const maximumTracks = 512;

const isTextOrNull = (value: unknown): value is string | null => value === null || typeof value === 'string';

function parseTrack(value: unknown): NativePlayerTrack | null {
  if (!isRecord(value)) return null;
  const { id, kind, title, language, codec, selected, external } = value;
  if (!isTrackId(id) || !isTrackKind(kind)) return null;
  if (!isTextOrNull(title) || !isTextOrNull(language) || !isTextOrNull(codec)) return null;
  if (typeof selected !== 'boolean' || typeof external !== 'boolean') return null;
  return { id, kind, title, language, codec, selected, external };
}

/** Turns an event of the native module into one for the page, or into null if the page doesn't need it. */
export function toNativePlayerEvent(
  sessionId: string,
  event: Readonly<Record<string, unknown>>,
): NativePlayerEvent | null {
  const { type, active, currentTime, duration, tracks, reason } = event;
  switch (type) {
    case 'loading':
    case 'playing':
    case 'paused':
    case 'close-request':
      return { sessionId, type };
    case 'buffering':
      return typeof active === 'boolean' ? { sessionId, type, active } : null;
    case 'progress': {
      if (!Number.isFinite(currentTime) || (duration !== null && !Number.isFinite(duration))) return null;
      return {
        sessionId,
        type,
        currentTime: Math.max(0, Number(currentTime)),
        duration: duration === null ? null : Math.max(0, Number(duration)),
      };
    }
    case 'tracks': {
      if (!Array.isArray(tracks)) return null;
      const valid = tracks.map(parseTrack).filter((track) => track !== null);
      return { sessionId, type, tracks: valid.slice(0, maximumTracks) };
    }
    case 'ended':
      return reason === 'eof' || reason === 'stopped' || reason === 'error'
        ? { sessionId, type, reason }
        : null;
    case 'error':
      // The module's own message may contain URLs, so it goes only to the log.
      return { sessionId, type, message: 'The desktop playback engine reported an error.' };
    default:
      return null;
  }
}
