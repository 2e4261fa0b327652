import type { Rectangle } from 'electron';
import { currentDisplay } from './display';

/** X has one coordinate system for all monitors, and Chromium draws in it without scaling. */
function readDisplay() {
  const bounds = { x: 0, y: 0, ...currentDisplay().size };
  return { id: 1, bounds, workArea: bounds, scaleFactor: 1 };
}

export const screen = {
  getDisplayMatching: (_bounds: Rectangle) => readDisplay(),
  getPrimaryDisplay: readDisplay,
  getAllDisplays: () => [readDisplay()],
};
