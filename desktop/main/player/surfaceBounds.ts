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
 * The video always fills the player window's content. Of the page's own bounds only the scale factor is used,
 * when the display's scale factor is unknown.
 */
export function resolveSurfaceBounds(host: BrowserWindow, fallbackScaleFactor: number): SurfaceBounds {
  const { width, height } = host.getContentBounds();
  const scaleFactor = roundToThousandth(resolveHostScaleFactor(host, fallbackScaleFactor));
  return {
    x: 0,
    y: 0,
    width: Math.max(1, Math.round(width)),
    height: Math.max(1, Math.round(height)),
    scaleFactor: isScaleFactor(scaleFactor) ? scaleFactor : 1,
  };
}
