/**
 * The host, which is the app's main process. It starts the services and opens the window with the interface.
 */
import { warn } from '@qelvo/common';
import { app, dialog, session } from 'electron';
import { registerBridgeHandlers } from './bridgeHandlers';
import { DesktopDownloadManager } from './downloads/DesktopDownloadManager';
import { DesktopM3uFileManager } from './m3u/DesktopM3uFileManager';
import { createDesktopWindow, showWindowOnRequest } from './mainWindow';
import { installApplicationMenu } from './menu';
import { configureDesktopMediaNetworking } from './network/headerRules';
import { type DesktopNetworkProxy, startDesktopNetworkProxy } from './network/proxy';
import { DesktopMpvService } from './player/DesktopMpvService';
import { DesktopPlayerWindowController } from './player/DesktopPlayerWindowController';
import { createShutdown } from './shutdown';
import { applyChosenUserDataFolder } from './userData';

/** The player module loads only after this time, so that it doesn't slow down the first screen. */
const playerPreloadDelayMs = 2000;

// This must come first: the services and the single-instance lock use the chosen folder.
applyChosenUserDataFolder();

// With V8's default semi-space, garbage collection stopped the page for 80 ms at a time while a large
// catalogue was read. With 8 MB these pauses are much shorter.
app.commandLine.appendSwitch('js-flags', '--max-semi-space-size=8');

const desktopPlayerWindowController = new DesktopPlayerWindowController();
const desktopDownloadManager = new DesktopDownloadManager();
const desktopM3uFileManager = new DesktopM3uFileManager();
const desktopMpvService = new DesktopMpvService(
  desktopPlayerWindowController,
  (taskId) => desktopDownloadManager.resolvePlayablePath(taskId),
  desktopDownloadManager,
);
let desktopNetworkProxy: DesktopNetworkProxy | null = null;

async function startDesktopApp() {
  session.defaultSession.setPermissionRequestHandler((_webContents, _permission, callback) =>
    callback(false),
  );
  installApplicationMenu();

  await desktopDownloadManager.initialize();
  await desktopM3uFileManager.initialize();
  desktopMpvService.logReadiness();
  registerBridgeHandlers({
    player: desktopMpvService,
    downloads: desktopDownloadManager,
    m3uFiles: desktopM3uFileManager,
  });

  configureDesktopMediaNetworking();
  desktopNetworkProxy = await startDesktopNetworkProxy({
    readManagedM3u: (sourceId) => desktopM3uFileManager.readSource(sourceId),
  });
  createDesktopWindow(desktopNetworkProxy.baseUrl);
  setTimeout(() => desktopMpvService.preload(), playerPreloadDelayMs).unref();
}

async function startWhenReady() {
  try {
    await app.whenReady();
    await startDesktopApp();
  } catch (error) {
    warn('[desktop] start-up failed', error);
    dialog.showErrorBox('Qelvo could not start', (error as Error).message);
    app.quit();
  }
}

if (app.requestSingleInstanceLock()) {
  showWindowOnRequest(() => desktopNetworkProxy?.baseUrl);
  void startWhenReady();
} else {
  app.quit();
}

app.on('window-all-closed', () => {
  if (process.platform !== 'darwin') app.quit();
});
app.on(
  'before-quit',
  createShutdown([
    () => desktopMpvService.close(),
    () => desktopPlayerWindowController.prepareForAppQuit(),
    () => desktopDownloadManager.stop(),
    async () => {
      const proxy = desktopNetworkProxy;
      desktopNetworkProxy = null;
      await proxy?.close();
    },
  ]),
);
