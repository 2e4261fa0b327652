import { join } from 'node:path';
import { proxyArgumentPrefix } from '@qelvo/bridge';
import { warn } from '@qelvo/common';
import { app, BrowserWindow, screen, type WebContents } from 'electron';
import { appIcon } from './appIcon';
import { openExternalUrl } from './externalUrl';
import { armStartupSelfCheck } from './selfCheck/selfCheck';

/** A page that dies again within this time would probably die each time. */
const lastingPageMs = 10_000;

const isMac = process.platform === 'darwin';
const isWindows = process.platform === 'win32';

let mainWindow: BrowserWindow | null = null;

/**
 * Opens the main window. `proxyBaseUrl` is the URL of the app's own proxy, through which the interface loads
 * data.
 */
export function createDesktopWindow(proxyBaseUrl: string) {
  if (isMac) app.dock?.setIcon(appIcon);
  // A display of 1920×1080 that the system shows at 150 % is less than 700 high.
  const { workArea } = screen.getPrimaryDisplay();
  // One pixel stays free. On Windows, Electron takes a transparent window that fills the work area for a
  // maximised one, and a film would then start in fullscreen.
  const availableHeight = workArea.height - 1;
  const window = new BrowserWindow({
    width: Math.min(1440, workArea.width),
    height: Math.min(900, availableHeight),
    minWidth: Math.min(1024, workArea.width),
    minHeight: Math.min(700, availableHeight),
    show: false,
    title: 'Qelvo',
    icon: appIcon,
    // The interface draws its own window buttons on Windows.
    frame: !isWindows,
    // Video plays in a window beneath this one.
    transparent: true,
    backgroundColor: '#00000000',
    ...(isMac ? { titleBarStyle: 'hiddenInset' as const } : {}),
    webPreferences: {
      preload: join(import.meta.dirname, '../bridge/bridge.js'),
      additionalArguments: [`${proxyArgumentPrefix}${proxyBaseUrl}`],
      sandbox: true,
      contextIsolation: true,
      nodeIntegration: false,
      webSecurity: true,
      allowRunningInsecureContent: false,
    },
  });
  mainWindow = window;
  const { webContents } = window;

  window.once('ready-to-show', () => {
    if (isMac) window.setWindowButtonVisibility(true);
    window.show();
  });
  webContents.setWindowOpenHandler(({ url }) => {
    openExternalUrl(url);
    return { action: 'deny' };
  });
  webContents.on('will-navigate', (event) => {
    if (event.url === webContents.getURL()) return;
    event.preventDefault();
    openExternalUrl(event.url);
  });

  reloadAfterCrash(webContents);
  armStartupSelfCheck(window);
  void loadInterface(window);
}

/** Shows the main window when the app is started once more, and at a click on its icon in macOS' dock. */
export function showWindowOnRequest(readProxyBaseUrl: () => string | undefined) {
  app.on('second-instance', showMainWindow);
  app.on('activate', (_event, hasVisibleWindows) => {
    const proxyBaseUrl = readProxyBaseUrl();
    if (!hasVisibleWindows && !showMainWindow() && proxyBaseUrl) createDesktopWindow(proxyBaseUrl);
  });
}

/** Returns false if there is no main window. */
function showMainWindow() {
  if (!mainWindow || mainWindow.isDestroyed()) return false;
  // While something plays, the parent is the window with the video.
  for (const window of [mainWindow.getParentWindow(), mainWindow]) {
    if (window?.isMinimized()) window.restore();
    window?.show();
  }
  mainWindow.focus();
  return true;
}

/** Without this, the window would stay empty when the process of its page has died. */
function reloadAfterCrash(webContents: WebContents) {
  let diedAt = Number.NEGATIVE_INFINITY;
  webContents.on('render-process-gone', (_event, { reason, exitCode }) => {
    const isReloaded = performance.now() - diedAt > lastingPageMs;
    diedAt = performance.now();
    warn("[desktop] the page's process has died", reason, { exitCode, isReloaded });
    // Electron can crash when a page is reloaded during this event.
    if (isReloaded) setImmediate(() => webContents.isDestroyed() || webContents.reload());
  });
}

async function loadInterface(window: BrowserWindow) {
  // Every page in this window can send commands to the main process. So only a build for development or tests
  // may load another page than the interface.
  const developmentServer = import.meta.env?.MODE === 'lab' && process.env.QELVO_DEV_SERVER_URL;
  try {
    if (developmentServer) await window.loadURL(developmentServer);
    else await window.loadFile(join(import.meta.dirname, '../renderer/index.html'));
  } catch (error) {
    if (window.isDestroyed()) return;
    warn('[desktop] the interface could not be loaded', error);
  }
}
