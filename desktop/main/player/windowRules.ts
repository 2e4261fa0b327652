import type { Input, Rectangle } from 'electron';

export const resolveDesktopPlayerOverlayBounds = ({ x, y, width, height }: Rectangle): Rectangle => ({
  x: Math.round(x),
  y: Math.round(y),
  width: Math.max(1, Math.round(width)),
  height: Math.max(1, Math.round(height)),
});

/**
 * Returns the part of `bounds` that lies on the displays. `workAreas` are the displays without their taskbars. A
 * person can drag the main window partly off the screen, but the app can't put the video's window there.
 */
export function resolveVisiblePart(bounds: Rectangle, workAreas: readonly Rectangle[]): Rectangle {
  const x = Math.max(bounds.x, Math.min(...workAreas.map((area) => area.x)));
  const y = Math.max(bounds.y, Math.min(...workAreas.map((area) => area.y)));
  const right = Math.max(...workAreas.map((area) => area.x + area.width));
  const bottom = Math.max(...workAreas.map((area) => area.y + area.height));
  return {
    x,
    y,
    width: Math.max(1, Math.min(bounds.x + bounds.width, right) - x),
    height: Math.max(1, Math.min(bounds.y + bounds.height, bottom) - y),
  };
}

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
