/**
 * A small program for the tests. It uses the same functions of Electron as Qelvo itself, and prints every
 * event.
 */
import path from 'node:path';
import { app, BrowserWindow, ipcMain, session } from 'electron';

/**
 * Each event is one line with a JSON array, so a reader of the output can parse it by itself.
 */
const tell = (...values: unknown[]) => console.log(JSON.stringify(values));

function openWindow() {
  const window = new BrowserWindow({
    webPreferences: {
      preload: path.join(import.meta.dirname, 'bridge.js'),
      additionalArguments: ['--greeting=hello'],
    },
  });
  window.webContents.setWindowOpenHandler(({ url }) => {
    tell('open', url);
    return { action: 'deny' };
  });
  // The `loadFile` call below doesn't cause this event. Only navigations that the page starts do.
  window.webContents.on('will-navigate', (event) => {
    event.preventDefault();
    tell('leave', event.url);
  });
  // The first close is refused and the second goes through: the count is 1, then 0.
  let refusals = 1;
  window.on('close', (event) => {
    tell('close');
    if (refusals > 0) event.preventDefault();
    refusals -= 1;
  });
  void window.loadFile(path.join(import.meta.dirname, 'page.html'));
}

async function start() {
  // Registered before the first `await`, so a second start during startup is printed too.
  app.on('second-instance', (_event, argv) => tell('second start', argv.at(-1)));
  await app.whenReady();
  ipcMain.handle('echo', (_event, value: unknown) => value);
  ipcMain.handle('refuse', () => {
    throw new Error('Not today.');
  });
  // Both rules must be set before the window opens, because `applySessionRules` has http requests
  // paused only for rules that exist when it runs.
  const { webRequest } = session.defaultSession;
  const filter = { urls: ['http://*/*'] };
  webRequest.onBeforeSendHeaders(filter, ({ requestHeaders }, callback) =>
    callback({ requestHeaders: { ...requestHeaders, 'X-Asked-By': 'host' } }),
  );
  // The spread keeps the other headers, since the returned set replaces the old one as a whole.
  webRequest.onHeadersReceived(filter, ({ responseHeaders }, callback) =>
    callback({ responseHeaders: { ...responseHeaders, 'Access-Control-Allow-Origin': ['*'] } }),
  );
  openWindow();
}

// Must come before the lock is requested, because the lock belongs to the user-data folder.
app.setPath('userData', app.commandLine.getSwitchValue('user-data-dir'));
if (app.requestSingleInstanceLock()) void start();
else app.quit();
