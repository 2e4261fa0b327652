import type { SurfaceBounds } from '@qelvo/bridge';
import { type BrowserWindow, screen } from 'electron';
import { isScaleFactor, roundToThousandth } from './requests';

function resolveHostScaleFactor(hostWindow: BrowserWindow, fallback: number) {
  try {
    return screen.getDisplayMatching(hostWindow.getBounds()).scaleFactor;
  } catch {
    return fallback;
  }
}

/**
 * On Linux, `getContentBounds` still returns the old size while "resize" is reported. `getBounds` is never late,
 * and returns the same size, because this window has no frame there.
 */
const readContentSize = (host: BrowserWindow) =>
  process.platform === 'linux' ? host.getBounds() : host.getContentBounds();

/**
 * Returns the bounds of the player window's content, which the video always fills. `fallbackScaleFactor` is
 * used only if the display's scale factor is unknown.
 */
export function resolveSurfaceBounds(host: BrowserWindow, fallbackScaleFactor: number): SurfaceBounds {
  const { width, height } = readContentSize(host);
  const scaleFactor = roundToThousandth(resolveHostScaleFactor(host, fallbackScaleFactor));
  return {
    x: 0,
    y: 0,
    width: Math.max(1, Math.round(width)),
    height: Math.max(1, Math.round(height)),
    scaleFactor: isScaleFactor(scaleFactor) ? scaleFactor : 1,
  };
}
