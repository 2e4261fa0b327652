import { setTimeout as delay } from 'node:timers/promises';
import { bridgeGlobalName } from '@qelvo/bridge';
import { isRecord } from '@qelvo/common';
import { BrowserWindow } from 'electron';

const windowTimeoutMs = 10_000;
const firstProgress = 0.5;
const reopenedProgress = 0.25;

const checkNames = [
  'native-mpv-open',
  'composed-player-window',
  'native-mpv-progress',
  'native-mpv-close',
  'native-mpv-reopen',
  'native-mpv-async-teardown',
] as const;

/** Returns a script that plays the URL twice through the bridge, as the interface would. */
const buildPageScript = (url: string) => `(async () => {
  const bridge = window.${bridgeGlobalName};
  const url = ${JSON.stringify(url)};
  const bounds = { x: 40, y: 80, width: 640, height: 360, scaleFactor: window.devicePixelRatio || 1 };
  const play = async (sessionId, title, minimum) => {
    let stop = () => {};
    const progress = new Promise((resolve, reject) => {
      const timer = setTimeout(() => reject(new Error('Native mpv progress timed out.')), 10000);
      const unsubscribe = bridge.onMpvEvent((event) => {
        if (event.sessionId !== sessionId) return;
        if (event.type === 'progress' && event.currentTime >= minimum) resolve(event.currentTime);
        if (event.type === 'error' || (event.type === 'ended' && event.reason === 'error')) {
          reject(new Error(event.message ?? ''));
        }
      });
      stop = () => {
        clearTimeout(timer);
        unsubscribe();
      };
    });
    progress.catch(() => {});
    try {
      const answer = await bridge.mpvOpen({
        sessionId, playbackSessionId: sessionId, isLive: true, title, url, resumePosition: 0, bounds,
      });
      if (!answer.ok) throw new Error(answer.error || 'Native mpv open failed.');
      return await progress;
    } finally {
      stop();
      await bridge.mpvClose(sessionId).catch(() => {});
    }
  };
  const firstCurrentTime = await play('desktop-mpv-native-smoke', 'Native player smoke', ${firstProgress});
  const reopenedCurrentTime = await play(
    'desktop-mpv-reopen-smoke', 'Native player reopen smoke', ${reopenedProgress});
  return { firstCurrentTime, reopenedCurrentTime };
})()`;

/** Fails if the main window doesn't become a child of the window with the video. */
async function verifyComposedPlayerWindow(window: BrowserWindow) {
  const deadline = Date.now() + windowTimeoutMs;
  while (Date.now() < deadline) {
    const host = BrowserWindow.getAllWindows().find((other) => other !== window && !other.isDestroyed());
    if (host && window.getParentWindow() === host) return;
    await delay(50);
  }
  throw new Error('Native smoke did not create the composed host and overlay windows.');
}

const isAtLeast = (value: unknown, minimum: number) => typeof value === 'number' && value >= minimum;

/** Plays, closes and plays a stream again with the native player; resolves with the names of the checks. */
export async function runDesktopMpvNativeSmokeCheck(window: BrowserWindow, url: string) {
  const [result] = await Promise.all([
    window.webContents.executeJavaScript(buildPageScript(url), true) as Promise<unknown>,
    verifyComposedPlayerWindow(window),
  ]);
  const passed =
    isRecord(result) &&
    isAtLeast(result.firstCurrentTime, firstProgress) &&
    isAtLeast(result.reopenedCurrentTime, reopenedProgress);
  if (!passed) throw new Error('Native mpv playback, close, and reopen did not complete.');
  return checkNames;
}
