import { BrowserWindow, type Rectangle } from 'electron';
import { appIcon } from '../appIcon';
import { resolveDesktopPlayerHostBounds } from './windowRules';

const isMac = process.platform === 'darwin';
const minimumSize = { width: 800, height: 500 };

const blankPage = `data:text/html;charset=utf-8,${encodeURIComponent(
  `<!doctype html><meta http-equiv="Content-Security-Policy" content="default-src 'none'; style-src 'unsafe-inline'">` +
    '<style>html,body{margin:0;width:100%;height:100%;overflow:hidden;background:#000}</style>',
)}`;

/** Creates the window for the video: plain, opaque, with the system's frame, and still hidden. */
export function createHostWindow(mainWindowBounds: Rectangle, title: string) {
  const host = new BrowserWindow({
    ...resolveDesktopPlayerHostBounds(mainWindowBounds),
    minWidth: minimumSize.width,
    minHeight: minimumSize.height,
    show: false,
    title: title || 'Qelvo Player',
    icon: appIcon,
    autoHideMenuBar: true,
    // On macOS only an opaque window has a title bar that can be dragged and buttons that work.
    backgroundColor: '#000000',
    // Native fullscreen on macOS would move this window to another Space without the main window above it.
    fullscreenable: !isMac,
    webPreferences: {
      sandbox: true,
      contextIsolation: true,
      nodeIntegration: false,
      webSecurity: true,
      allowRunningInsecureContent: false,
    },
  });
  host.webContents.setWindowOpenHandler(() => ({ action: 'deny' }));
  host.webContents.on('will-navigate', (event) => event.preventDefault());
  // An error doesn't matter here, because the video covers the blank page.
  host.loadURL(blankPage).catch(() => {});
  return host;
}

export function setHostFullScreen(host: BrowserWindow, enabled: boolean) {
  if (isMac) host.setSimpleFullScreen(enabled);
  else host.setFullScreen(enabled);
}

/** Sets the smallest size of `overlay`, so that it can always lie exactly over the content of `host`. */
export function adoptHostMinimumSize(overlay: BrowserWindow, host: BrowserWindow) {
  const frame = (window: BrowserWindow, side: 'width' | 'height') =>
    window.getBounds()[side] - window.getContentBounds()[side];
  const minimum = (side: 'width' | 'height') => minimumSize[side] - frame(host, side) + frame(overlay, side);
  overlay.setMinimumSize(minimum('width'), minimum('height'));
}
