/**
 * Replaces Electron where its binary can't be downloaded. The app then runs on the system's Chromium under
 * X11.
 */
export { app } from './app';
export { BrowserWindow } from './browserWindow';
export { dialog } from './dialog';
export { ipcMain } from './ipcMain';
export { Menu } from './menu';
export { net } from './net';
export { powerMonitor } from './powerMonitor';
export { powerSaveBlocker } from './powerSaveBlocker';
export { safeStorage } from './safeStorage';
export { screen } from './screen';
export { session } from './session';
export { shell } from './shell';
