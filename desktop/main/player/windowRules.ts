import type { Input, Rectangle } from 'electron';

const minimumHostSize = { width: 1024, height: 700 };

/** The player window opens at the place of the main window, so it is on the same display. */
export const resolveDesktopPlayerHostBounds = ({ x, y, width, height }: Rectangle): Rectangle => ({
  x: Math.round(x),
  y: Math.round(y),
  width: Math.max(minimumHostSize.width, Math.round(width)),
  height: Math.max(minimumHostSize.height, Math.round(height)),
});

export const resolveDesktopPlayerOverlayBounds = ({ x, y, width, height }: Rectangle): Rectangle => ({
  x: Math.round(x),
  y: Math.round(y),
  width: Math.max(1, Math.round(width)),
  height: Math.max(1, Math.round(height)),
});

type KeyPress = Pick<Input, 'key' | 'meta' | 'control' | 'alt'>;

/** Returns what a key press does to the player window's fullscreen, or null if the page gets the key. */
export function resolveDesktopPlayerFullscreenAction(
  { key, meta, control, alt }: KeyPress,
  isFullScreen: boolean,
  platform: NodeJS.Platform,
): 'toggle' | 'exit' | null {
  const name = key.toLowerCase();
  if (name === 'escape') return isFullScreen ? 'exit' : null;
  const isToggle =
    platform === 'darwin' ? name === 'f' && meta && control : name === 'f11' || (name === 'enter' && alt);
  return isToggle ? 'toggle' : null;
}

/** On macOS and Windows, maximising the player window makes it fullscreen. */
export const shouldUseDesktopPlayerFullscreenForMaximize = (platform: NodeJS.Platform) =>
  platform === 'darwin' || platform === 'win32';
