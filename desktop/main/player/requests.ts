import type {
  NativePlayerCommand,
  NativePlayerCommandRequest,
  NativePlayerSurfaceRequest,
  NativePlayerTrackKind,
  SurfaceBounds,
} from '@qelvo/bridge';
import { isRecord, parseHttpUrl } from '@qelvo/common';
import { isValidDesktopDownloadTaskId, parsePlaybackSessionId } from '../downloads/taskRecord';

const maximumResumeSeconds = 365 * 24 * 60 * 60;
const maximumSeekSeconds = 24 * 60 * 60;

export interface OpenRequest {
  readonly sessionId: string;
  readonly playbackSessionId: string;
  readonly isLive: boolean;
  readonly isOnAir: boolean;
  readonly title: string;
  readonly source: { readonly url: string } | { readonly downloadTaskId: string };
  readonly subtitleUrl: string | null;
  readonly resumePosition: number;
  readonly bounds: SurfaceBounds;
}

const isWithin = (value: unknown, minimum: number, maximum: number): value is number =>
  typeof value === 'number' && value >= minimum && value <= maximum;

export const isNativeSessionId = (value: unknown): value is string =>
  typeof value === 'string' && /^[A-Za-z0-9:_-]{1,160}$/.test(value);

export const isTrackId = (value: unknown): value is string =>
  typeof value === 'string' && /^\d{1,8}$/.test(value);

export const isTrackKind = (value: unknown): value is NativePlayerTrackKind =>
  value === 'audio' || value === 'subtitle' || value === 'video';

export const roundToThousandth = (value: number) => Math.round(value * 1000) / 1000;

export const isScaleFactor = (value: unknown): value is number => isWithin(value, 0.5, 8);

function parseSurfaceBounds(value: unknown): SurfaceBounds | null {
  if (!isRecord(value)) return null;
  const { x, y, width, height, scaleFactor } = value;
  if (!isWithin(x, -16384, 32768) || !isWithin(y, -16384, 32768)) return null;
  if (!isWithin(width, 1, 16384) || !isWithin(height, 1, 16384) || !isScaleFactor(scaleFactor)) return null;
  return {
    x: roundToThousandth(x),
    y: roundToThousandth(y),
    width: roundToThousandth(width),
    height: roundToThousandth(height),
    scaleFactor: roundToThousandth(scaleFactor),
  };
}

/** Returns the URL or the download to play, or null if both or neither are valid. */
function parseSource(url: unknown, downloadTaskId: unknown): OpenRequest['source'] | null {
  const address = parseHttpUrl(url)?.href;
  const taskId = isValidDesktopDownloadTaskId(downloadTaskId) ? downloadTaskId : null;
  if (address && taskId) return null;
  if (address) return { url: address };
  return taskId ? { downloadTaskId: taskId } : null;
}

export function parseOpenRequest(value: unknown): OpenRequest | null {
  if (!isRecord(value)) return null;
  const { sessionId, isLive, title, resumePosition } = value;
  const playbackSessionId = parsePlaybackSessionId(value.playbackSessionId);
  const source = parseSource(value.url, value.downloadTaskId);
  const bounds = parseSurfaceBounds(value.bounds);
  if (!isNativeSessionId(sessionId) || !playbackSessionId || typeof isLive !== 'boolean') return null;
  if (typeof title !== 'string' || title.length > 300 || !title.trim()) return null;
  if (!source || !bounds || !isWithin(resumePosition, 0, maximumResumeSeconds)) return null;

  const hasSubtitles =
    value.subtitleUrl !== undefined && value.subtitleUrl !== null && value.subtitleUrl !== '';
  const subtitleUrl = hasSubtitles ? (parseHttpUrl(value.subtitleUrl)?.href ?? null) : null;
  if (hasSubtitles && (!subtitleUrl || 'downloadTaskId' in source)) return null;
  return {
    sessionId,
    playbackSessionId,
    isLive,
    isOnAir: value.isOnAir === true,
    title: title.trim(),
    source,
    subtitleUrl,
    resumePosition,
    bounds,
  };
}

function parseCommand(value: unknown): NativePlayerCommand | null {
  if (!isRecord(value)) return null;
  const { action, seconds, volume, isRaised, kind, trackId } = value;
  switch (action) {
    case 'play':
    case 'pause':
    case 'toggle':
      return { action };
    case 'seek-relative':
      return isWithin(seconds, -maximumSeekSeconds, maximumSeekSeconds) ? { action, seconds } : null;
    case 'set-volume':
      return isWithin(volume, 0, 100) ? { action, volume } : null;
    case 'raise-subtitles':
      return typeof isRaised === 'boolean' ? { action, isRaised } : null;
    case 'set-track':
      return isTrackKind(kind) && (trackId === null || isTrackId(trackId)) ? { action, kind, trackId } : null;
    default:
      return null;
  }
}

export function parseCommandRequest(value: unknown): NativePlayerCommandRequest | null {
  if (!isRecord(value) || !isNativeSessionId(value.sessionId)) return null;
  const command = parseCommand(value.command);
  return command && { sessionId: value.sessionId, command };
}

export function parseSurfaceRequest(value: unknown): NativePlayerSurfaceRequest | null {
  if (!isRecord(value) || !isNativeSessionId(value.sessionId) || typeof value.visible !== 'boolean')
    return null;
  const bounds = parseSurfaceBounds(value.bounds);
  return bounds && { sessionId: value.sessionId, bounds, visible: value.visible };
}
