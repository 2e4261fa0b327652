import type { DownloadEnqueueRequest, DownloadPlaybackProgress, RecordingStartRequest } from '@qelvo/bridge';
import { isRecord, parseHttpUrl } from '@qelvo/common';
import { parsePlaybackSessionId } from './taskRecord';

type Complete<T> = { readonly [Key in keyof T]-?: Exclude<T[Key], undefined> };

const maximumPlaybackSeconds = 365 * 24 * 60 * 60;

/** Thrown while a request is read; `readRequest` catches it. */
class InvalidRequest extends Error {}

function readText(value: unknown, limit: number) {
  const text = typeof value === 'string' ? value.trim().replace(/\s+/g, ' ') : '';
  if (!text || text.length > limit) throw new InvalidRequest();
  return text;
}

const readOptionalText = (value: unknown, limit: number) =>
  value === undefined || value === null || value === '' ? null : readText(value, limit);

const maximumImageUrlLength = 4096;

/** Some providers send whole pictures as "data:" URLs. These are too long to store, so they are left out. */
const readImageUrl = (value: unknown) =>
  typeof value === 'string' && value.length > maximumImageUrlLength
    ? null
    : readOptionalText(value, maximumImageUrlLength);

function readRequest<T>(value: unknown, read: (fields: Record<string, unknown>) => T): T | null {
  try {
    return isRecord(value) ? read(value) : null;
  } catch (error) {
    if (error instanceof InvalidRequest) return null;
    throw error;
  }
}

export const validateDesktopDownloadEnqueueInput = (
  value: unknown,
): Complete<DownloadEnqueueRequest> | null =>
  readRequest(value, (fields) => {
    const { mediaKind } = fields;
    const source = parseHttpUrl(fields.sourceUrl);
    if ((mediaKind !== 'movie' && mediaKind !== 'episode') || !source) throw new InvalidRequest();
    return {
      referenceId: readText(fields.referenceId, 512),
      providerId: readText(fields.providerId, 512),
      mediaKind,
      title: readText(fields.title, 300),
      subtitle: readOptionalText(fields.subtitle, 300),
      imageUrl: readImageUrl(fields.imageUrl),
      sourceUrl: source.href,
    };
  });

export const validateDesktopRecordingStartInput = (value: unknown): Complete<RecordingStartRequest> | null =>
  readRequest(value, (fields) => {
    const playbackSessionId = parsePlaybackSessionId(fields.playbackSessionId);
    if (!playbackSessionId) throw new InvalidRequest();
    return {
      playbackSessionId,
      referenceId: readText(fields.referenceId, 512),
      providerId: readText(fields.providerId, 512),
      programTitle: readOptionalText(fields.programTitle, 300),
      channelTitle: readText(fields.channelTitle, 300),
      imageUrl: readImageUrl(fields.imageUrl),
    };
  });

const isPlaybackTime = (value: unknown): value is number =>
  typeof value === 'number' && value >= 0 && value <= maximumPlaybackSeconds;

export const validatePlaybackProgress = (value: unknown): DownloadPlaybackProgress | null =>
  readRequest(value, ({ taskId, currentTime, duration }) => {
    if (typeof taskId !== 'string' || !isPlaybackTime(currentTime)) return null;
    return duration === null || isPlaybackTime(duration) ? { taskId, currentTime, duration } : null;
  });
