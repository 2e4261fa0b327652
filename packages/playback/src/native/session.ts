import type { NativePlayerOpenRequest, SurfaceBounds } from '@qelvo/bridge';
import type { PlaybackSession } from '../contracts';
import { hasPlaybackEnd } from '../session';

/**
 * A stream URL that begins like this stands for a finished download. The id of the download's task follows.
 */
export const desktopDownloadStreamPrefix = 'qelvo-download:';

export function resolveDesktopDownloadTaskId(streamUrl: string) {
  if (!streamUrl.startsWith(desktopDownloadStreamPrefix)) return null;
  const taskId = streamUrl.slice(desktopDownloadStreamPrefix.length);
  return /^[A-Za-z0-9_-]{1,160}$/.test(taskId) ? taskId : null;
}

let desktopPlaybackSessionSequence = 0;

export function createDesktopMpvSessionId() {
  desktopPlaybackSessionSequence += 1;
  return `desktop:${Date.now().toString(36)}:${desktopPlaybackSessionSequence.toString(36)}`;
}

/** The code in `desktop/main` refuses a title that is blank or longer than 300 characters. */
export const normalizeHostTitle = (title: string) => title.trim().slice(0, 300).trim() || 'Qelvo';

/** Returns the request that opens `session` in the desktop app's native player. */
export function createOpenRequest(
  session: PlaybackSession,
  sessionId: string,
  resumePosition: number,
  bounds: SurfaceBounds,
): NativePlayerOpenRequest {
  const { id, isLive, title, streamUrl, subtitleUrl = null } = session;
  const downloadTaskId = resolveDesktopDownloadTaskId(streamUrl);
  return {
    sessionId,
    playbackSessionId: id,
    isLive,
    isOnAir: !hasPlaybackEnd(session),
    title: normalizeHostTitle(title),
    ...(downloadTaskId ? { downloadTaskId, subtitleUrl: null } : { url: streamUrl, subtitleUrl }),
    resumePosition,
    bounds,
  };
}
