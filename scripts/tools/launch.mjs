// What `npm start` and `npm run dev` share. Uses no installed packages, because it runs before `npm ci`.
import { spawn } from 'node:child_process';
import { constants } from 'node:os';
import { callerFolder } from './paths.mjs';
import { adviseOnAbort, chooseRuntime } from './runtime.mjs';
import { buildPlayerModule, installFileDialog, installModules, installSystemPackages } from './setup.mjs';

// One Ctrl+C arrives twice, from the terminal and from npm. Signals within this time count as one.
const sameSignalMs = 500;

const needsDisplay = process.platform === 'linux' && !process.env.DISPLAY;

export const say = (text) => console.log(`[start] ${text}`);

export function fail(error) {
  console.error(`[start] ${error.message}`);
  process.exit(1);
}

/**
 * Installs what the app needs, and returns the command that starts it. `hosts` is passed on to
 * `chooseRuntime`.
 */
export function prepareRuntime(hosts) {
  installModules();
  const runtime = chooseRuntime(say, hosts);
  const { isStandIn } = runtime;
  installSystemPackages(['player', ...(isStandIn ? ['standIn'] : []), ...(needsDisplay ? ['display'] : [])]);
  if (isStandIn) installFileDialog();
  buildPlayerModule();
  return runtime;
}

/** Starts the app. This process ends when the app does, with its exit code. */
export async function launch(runtime, appArguments, env = {}) {
  let display = null;
  if (needsDisplay) {
    const { startDisplay } = await import('./display.mjs');
    display = await startDisplay({ isComposited: !runtime.isStandIn });
    say(`There is no X display here, so the app runs on a virtual one, ${display.name}`);
    say(`To look at it: x11vnc -display ${display.name} -localhost, and a VNC viewer`);
    say(`For a picture of it: import -display ${display.name} -window root qelvo.png`);
  }

  const app = spawn(runtime.program, [...runtime.args, ...appArguments], {
    cwd: callerFolder,
    stdio: 'inherit',
    // In a process group of its own, the app gets Ctrl+C only once, from the handlers below. On Windows,
    // `detached` would open a console window.
    detached: process.platform !== 'win32',
    env: { ...process.env, ...env, ...(display && { DISPLAY: display.name }) },
  });
  let signalledAt = 0;
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) {
    process.on(signal, () => {
      if (Date.now() - signalledAt < sameSignalMs) return;
      signalledAt = Date.now();
      app.kill(signal);
    });
  }
  app.on('error', fail);
  app.on('exit', (code, signal) => {
    display?.close();
    const advice = adviseOnAbort(runtime, signal);
    if (advice) say(advice);
    process.exit(code ?? 128 + constants.signals[signal]);
  });
}
