import type { SurfaceBounds } from '@qelvo/bridge';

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

/** Returns the area that the video covers, or null while `surface` has no size. */
export function readSurfaceBounds(surface: Element): SurfaceBounds | null {
  const { left, top, width, height } = surface.getBoundingClientRect();
  if (width < 1 || height < 1) return null;
  return { x: left, y: top, width, height, scaleFactor: window.devicePixelRatio || 1 };
}
