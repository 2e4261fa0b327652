import { BrowserWindow, type Rectangle } from 'electron';
import { appIcon } from '../appIcon';

const isMac = process.platform === 'darwin';
export const minimumPlayerSize = { width: 800, height: 500 };

const blankPage = `data:text/html;charset=utf-8,${encodeURIComponent(
  `<!doctype html><meta http-equiv="Content-Security-Policy" content="default-src 'none'; style-src 'unsafe-inline'">` +
    '<style>html,body{margin:0;width:100%;height:100%;overflow:hidden;background:#000}</style>',
)}`;

/** Creates the window for the video: plain, opaque and still hidden. */
export function createHostWindow(bounds: Rectangle, hasFrame: boolean) {
  const host = new BrowserWindow({
    ...bounds,
    ...(hasFrame && { minWidth: minimumPlayerSize.width, minHeight: minimumPlayerSize.height }),
    frame: hasFrame,
    // GNOME and KDE maximise a new window that is about as large as the display, unless it can't be resized.
    // This window would then stay large when the main window becomes small.
    resizable: hasFrame,
    show: false,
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

/** Sets the smallest size of `overlay`, so that it can always lie exactly over the content of `host`. */
export function adoptHostMinimumSize(overlay: BrowserWindow, host: BrowserWindow) {
  const frame = (window: BrowserWindow, side: 'width' | 'height') =>
    window.getBounds()[side] - window.getContentBounds()[side];
  const minimum = (side: 'width' | 'height') =>
    minimumPlayerSize[side] - frame(host, side) + frame(overlay, side);
  overlay.setMinimumSize(minimum('width'), minimum('height'));
}
