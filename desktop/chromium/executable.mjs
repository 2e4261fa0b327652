import { existsSync } from 'node:fs';

// These paths lead to the browser itself, because the script that Debian puts in /usr/bin doesn't pass on the
// debugging pipe.
const candidates = [
  '/usr/lib/chromium/chromium',
  '/usr/lib/chromium-browser/chromium-browser',
  '/usr/lib64/chromium-browser/chromium-browser',
  '/opt/google/chrome/chrome',
  // Used only by tests and benchmarks: on macOS and Windows, the app itself runs in Electron.
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  'C:/Program Files (x86)/Microsoft/Edge/Application/msedge.exe',
];

/**
 * Returns the path of the installed Chromium, or null if there is none. QELVO_CHROMIUM can name another path.
 */
export function findChromium() {
  return process.env.QELVO_CHROMIUM || candidates.find((path) => existsSync(path)) || null;
}

/** Chromium can't use its sandbox as root. `--test-type` hides the warning about the missing sandbox. */
export const rootSwitches = process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : [];
