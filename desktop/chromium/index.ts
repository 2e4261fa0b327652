/**
 * Stands in for Electron where its binary can't be had: the part of its API that the host uses, on the system's
 * Chromium under X11.
 */
export { app } from './app';
export { BrowserWindow } from './browser-window';
export { dialog } from './dialog';
export { ipcMain } from './ipc-main';
export { Menu } from './menu';
export { net } from './net';
export { safeStorage } from './safe-storage';
export { screen } from './screen';
export { session } from './session';
export { shell } from './shell';
