import type { Rectangle } from 'electron';
import { currentDisplay } from './display';

export const screen = {
  /** X has one coordinate system for all monitors, and Chromium draws in it without scaling. */
  getDisplayMatching(_bounds: Rectangle) {
    const bounds = { x: 0, y: 0, ...currentDisplay().size };
    return { id: 1, bounds, workArea: bounds, scaleFactor: 1 };
  },
};
