// Starts the app on a display of its own and lets a script look at it and use it. The app runs on Electron if
// that is installed, otherwise on the system's Chromium; QELVO_RUNTIME=chromium always chooses the latter.
//
//   import { openApp } from './scripts/drive.mjs';
//   const app = await openApp({ size: '1440x900' });
//   await app.goto('#/movies');
//   await app.press('Down Down Enter');
//   await app.page.getByText('Settings').click();     // the page of playwright-core: clicks, texts, evaluate
//   await app.picture('movies.png');                  // the real window, video included
//   await app.close();
//
// The options of `openApp`, all of which may be left out:
//   size       the size of the display
//   hasFrames  true: windows have title bars. Without this option, the app fills the display.
//   profile    the folder for the app's data; without it, the app starts empty and leaves nothing behind
//   lab        the result of `startLab` (lab/index.ts), which imitates the web services that the app uses.
//              With null, the app uses no web services. Without this option, it uses those of `.env`.
//   args, env  the app's arguments and environment. If `lab` is given, `env` can also answer file dialogs; see
//              desktop/main/lab.ts.
//   log        true: shows what the app prints
//   script     the path of a script to start instead of the app's own, always on the system's Chromium
//   isBuilt    true: starts the app without building it first
//
// `importProvider(app, lab.panel)` of tools/provider.mjs adds the invented provider of the lab to the app.
import { execFile, spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { constants, tmpdir } from 'node:os';
import path from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { promisify } from 'node:util';
import { chromium } from 'playwright-core';
import { buildApp, buildLabApp } from './build.mjs';
import { startDisplay } from './tools/display.mjs';
import { startKeyring } from './tools/keyring.mjs';
import { labBuild } from './tools/paths.mjs';
import { findRuntime } from './tools/runtime.mjs';
import { resolveLabPageUrl } from './tools/settings.mjs';

const startTimeoutMs = 60_000;
const endings = ['SIGINT', 'SIGTERM', 'SIGHUP'];

// Short names that `press` accepts for some of Playwright's keys.
const shortKeyNames = {
  Down: 'ArrowDown',
  Up: 'ArrowUp',
  Left: 'ArrowLeft',
  Right: 'ArrowRight',
  Esc: 'Escape',
};

export const parseKeys = (keys) =>
  keys
    .split(/\s+/)
    .filter(Boolean)
    .map((key) => shortKeyNames[key] ?? key);

/** Resolves to the page of the app, as soon as it has loaded. */
async function findPage(portFile, host) {
  const deadline = Date.now() + startTimeoutMs;
  const readPort = () => existsSync(portFile) && readFileSync(portFile, 'utf8').split('\n')[0];
  while (!readPort()) {
    if (Date.now() > deadline || host.exitCode !== null) throw new Error('The app did not start.');
    await delay(50);
  }
  let page;
  while (!page) {
    if (Date.now() > deadline) throw new Error('The app shows no page.');
    // Electron refuses Playwright's defaults, which are about downloads.
    const browser = await chromium.connectOverCDP(`http://127.0.0.1:${readPort()}`, { noDefaults: true });
    const [context] = browser.contexts();
    // A connection that was made while the page was dead never gets to know the page that replaces it.
    page = context.pages()[0] ?? (await context.waitForEvent('page', { timeout: 5000 }).catch(() => null));
  }
  // Without a listener, Playwright would answer the dialog that asks whether to close the window.
  page.on('dialog', () => {});
  await page.waitForURL(/^(file|http)/);
  await page.waitForLoadState();
  return page;
}

/** Returns the ids of a process and of all processes that it has started, directly or through others. */
function listFamily(pid) {
  const { stdout } = spawnSync('ps', ['-o', 'pid=', '--ppid', String(pid)], { encoding: 'utf8' });
  return [pid, ...(stdout.match(/\d+/g) ?? []).map(Number).flatMap(listFamily)];
}

export async function openApp(options = {}) {
  const { profile, size = '1440x900', hasFrames = false, args = [], env = {}, log = false } = options;
  const { script, lab, isBuilt } = options;
  const usesLabBuild = lab !== undefined;
  if (!script && !isBuilt) await (usesLabBuild ? buildLabApp() : buildApp());
  const runtime = script
    ? { program: process.execPath, args: [script], isStandIn: true }
    : findRuntime(usesLabBuild ? labBuild : undefined);
  const folder = profile ?? mkdtempSync(path.join(tmpdir(), 'qelvo-profile-'));
  const [display, keyring] = await Promise.all([
    startDisplay({ size, bare: !hasFrames, isComposited: !runtime.isStandIn }),
    runtime.isStandIn ? null : startKeyring(path.join(folder, 'keyring')),
  ]);
  const portFile = path.join(folder, runtime.isStandIn ? 'chromium' : '', 'DevToolsActivePort');
  rmSync(portFile, { force: true });
  const start = () =>
    spawn(
      runtime.program,
      [...runtime.args, `--user-data-dir=${folder}`, '--remote-debugging-port=0', ...args],
      {
        stdio: ['ignore', 'pipe', 'pipe'],
        env: {
          ...process.env,
          ...keyring?.env,
          LANGUAGE: 'en',
          ...(usesLabBuild && { QELVO_DEV_SERVER_URL: resolveLabPageUrl(lab?.baseUrl) }),
          ...env,
          DISPLAY: display.name,
        },
      },
    );
  const host = start();
  const exited = once(host, 'exit');
  let output = '';
  host.stdout.on('data', (data) => {
    output += data;
    if (log) process.stdout.write(data);
  });

  let errorOutput = '';
  host.stderr.on('data', (data) => {
    errorOutput += data;
    if (log) process.stderr.write(data);
  });

  const close = async () => {
    for (const signal of endings) process.off(signal, closeAndExit);
    host.kill();
    // If the app is still running after this time, a second signal ends it at once.
    const timer = setTimeout(() => host.kill(), startTimeoutMs);
    await exited;
    clearTimeout(timer);
    display.close();
    keyring?.close();
    // Programs of the keyring's session may still be ending and use the folder. Only this function, and not
    // `rmSync`, tries again then.
    if (!profile) await rm(folder, { recursive: true, force: true, maxRetries: 10 });
  };
  const closeAndExit = (signal) => void close().finally(() => process.exit(128 + constants.signals[signal]));
  for (const signal of endings) process.once(signal, closeAndExit);

  try {
    let page = await findPage(portFile, host);
    return {
      get page() {
        return page;
      },
      display: display.name,
      hostPid: host.pid,
      /** Resolves with the exit code once the app has ended. */
      exited: exited.then(([code]) => code),
      output: () => output,
      errorOutput: () => errorOutput,
      async goto(hash) {
        await page.evaluate((next) => {
          location.hash = next;
        }, hash);
        await delay(300);
      },
      async press(keys) {
        for (const key of parseKeys(keys)) {
          await page.keyboard.press(key);
          await delay(60);
        }
      },
      async crashPage() {
        const crashed = page.waitForEvent('crash');
        const session = await page.context().newCDPSession(page);
        // The page can't answer this any more.
        session.send('Page.crash').catch(() => {});
        await crashed;
        page = await findPage(portFile, host);
      },
      async startAgain() {
        await once(start(), 'exit');
      },
      async picture(file) {
        await promisify(execFile)('import', ['-display', display.name, '-window', 'root', file]);
      },
      async kill() {
        // `process.kill` would throw for a process that has ended in the meantime.
        spawnSync('sh', ['-c', `kill -KILL ${listFamily(host.pid).join(' ')}`]);
        await close();
      },
      close,
    };
  } catch (error) {
    await close();
    throw new Error(`${error.message}\n${errorOutput}`.trim(), { cause: error });
  }
}
