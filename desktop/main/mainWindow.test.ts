/*
 * Checks the main window's size, its return on request and the macOS menu, with Electron replaced
 * by small fakes. The listeners are registered once on the fake `app`, and each test then opens a
 * window and emits events as the system would. The display, the menu and the focused window are
 * shared state; only the focus is reset before each test.
 */
import type { EventEmitter } from 'node:events';
import type { MenuItemConstructorOptions } from 'electron';
import { beforeEach, expect, it, vi } from 'vitest';
import { createDesktopWindow, showWindowOnRequest } from './mainWindow';
import { installApplicationMenu } from './menu';
import { TestWindow } from './testing/TestWindow';

/**
 * Hoisted above the imports, because `mainWindow.ts` reads the platform once, while it loads.
 */
const system = vi.hoisted(() => {
  vi.stubGlobal('process', { ...process, platform: 'darwin' });
  return { workArea: { width: 1920, height: 1040 }, menu: [] as MenuItemConstructorOptions[] };
});
vi.mock('electron', async () => ({
  app: Object.assign(new (await import('node:events')).EventEmitter(), { name: 'Qelvo' }),
  BrowserWindow: (await import('./testing/TestWindow')).TestWindow,
  screen: { getPrimaryDisplay: () => system },
  Menu: {
    buildFromTemplate: (menu: MenuItemConstructorOptions[]) => menu,
    setApplicationMenu: (menu: MenuItemConstructorOptions[]) => {
      system.menu = menu;
    },
  },
}));
vi.mock('./selfCheck/selfCheck', () => ({ armStartupSelfCheck: () => undefined }));

const { app } = (await import('electron')) as unknown as { app: EventEmitter };
showWindowOnRequest(() => 'http://127.0.0.1:1');

function open() {
  createDesktopWindow('http://127.0.0.1:1');
  return TestWindow.latest;
}

beforeEach(() => {
  TestWindow.focused = null;
});

it('fits a display of 1920×1080 at 150 %, but is not as large as a maximised window', () => {
  // One pixel of height stays free: 672 − 1 = 671, which is below both the usual 900 and the
  // minimum of 700. The width of 1280 limits the usual 1440, but not the minimum of 1024.
  system.workArea = { width: 1280, height: 672 };
  const { minimumSize, normalBounds } = open();
  expect(minimumSize).toEqual([1024, 671]);
  expect(normalBounds).toMatchObject({ width: 1280, height: 671 });
});

it.each([
  ['second-instance', 'alone'],
  ['second-instance', 'over a video'],
  ['activate', 'alone'],
  ['activate', 'over a video'],
])('"%s" brings back a minimised window that is %s', (event, place) => {
  const main = open();
  const video = new TestWindow({});
  if (place !== 'alone') main.setParentWindow(video);
  // Over a video, the parent is minimised instead, so the code must restore that window too.
  (main.parent ?? main).minimize();
  app.emit(event, {}, false);
  // `latest` still being `video` shows that no further window was created.
  expect([main.isVisible(), main.isFocused(), TestWindow.latest === video]).toEqual([true, true, true]);
});

it('a click in the dock opens a new window after the last one was closed', () => {
  const closed = open();
  closed.destroy();
  app.emit('activate', {}, false);
  expect(TestWindow.latest === closed).toBe(false);
});

it('on macOS ⌘W closes the window', () => {
  // What Electron puts into these menus on macOS.
  const items: Record<string, string[]> = { fileMenu: ['close'], windowMenu: ['minimize', 'zoom', 'front'] };
  installApplicationMenu();
  // The window menu has no "close" on macOS, so ⌘W depends on the file menu.
  expect(system.menu.flatMap(({ role = '' }) => items[role] ?? [])).toContain('close');
});
