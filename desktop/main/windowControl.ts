/*
 * Carries out a window button's request from a page: the action is checked against a fixed table
 * and applied to the caller's own window. An unknown action throws, while a missing or destroyed
 * window gives `false`.
 */
import type { WindowControlAction } from '@qelvo/bridge';
import { BrowserWindow, type WebContents } from 'electron';

const windowActions: Record<WindowControlAction, (window: BrowserWindow) => void> = {
  minimize: (window) => window.minimize(),
  'toggle-maximize': (window) => (window.isMaximized() ? window.unmaximize() : window.maximize()),
  close: (window) => window.close(),
};

/**
 * `Object.hasOwn` looks at the table's own keys, so an inherited name such as `toString` isn't
 * accepted.
 */
export const isDesktopWindowControlAction = (value: unknown): value is WindowControlAction =>
  typeof value === 'string' && Object.hasOwn(windowActions, value);

export function controlDesktopWindow(caller: WebContents, action: unknown) {
  if (!isDesktopWindowControlAction(action)) throw new Error('Unsupported desktop window action.');
  const window = BrowserWindow.fromWebContents(caller);
  if (!window || window.isDestroyed()) return false;
  windowActions[action](window);
  return true;
}
