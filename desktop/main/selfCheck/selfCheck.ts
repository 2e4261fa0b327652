import { app, type BrowserWindow } from 'electron';
import { runDesktopMpvNativeSmokeCheck } from '../player/nativeSelfCheck';
import { runDesktopSmokeChecks } from './interfaceSelfCheck';

interface SelfCheck {
  readonly tag: string;
  run(window: BrowserWindow): Promise<readonly string[]>;
}

function selectSelfCheck(): SelfCheck | null {
  const streamUrl = process.env.QELVO_DESKTOP_MPV_SMOKE_URL;
  if (streamUrl) {
    return { tag: 'desktop-mpv-smoke', run: (window) => runDesktopMpvNativeSmokeCheck(window, streamUrl) };
  }
  const isAsked = process.argv.includes('--qelvo-smoke') && process.env.QELVO_DESKTOP_SMOKE === '1';
  return isAsked ? { tag: 'desktop-smoke', run: runDesktopSmokeChecks } : null;
}

/**
 * If the app was started for a self-check, runs the check after the page's first load. The process then ends
 * with exit code 0 or, after a failure, 1.
 */
export function armStartupSelfCheck(window: BrowserWindow) {
  const check = selectSelfCheck();
  if (!check) return;
  window.webContents.once('did-finish-load', async () => {
    try {
      const passed = await check.run(window);
      console.log(`[${check.tag}] passed ${passed.join(',')}`);
      app.exit(0);
    } catch (error) {
      console.error(`[${check.tag}] failed ${error instanceof Error ? error.message : String(error)}`);
      app.exit(1);
    }
  });
}
