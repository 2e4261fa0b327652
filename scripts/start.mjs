// npm start: gets ready whatever is missing, builds what has changed and starts the app. Everything after
// `--` goes to the app: `npm start -- --user-data-dir=/some/folder` keeps its data there.
import { spawn } from 'node:child_process';
import { constants } from 'node:os';
import { callerFolder } from './tools/paths.mjs';
import { chooseRuntime } from './tools/runtime.mjs';
import { buildPlayerModule, installModules, installSystemPackages } from './tools/setup.mjs';

// npm hands a signal on that the terminal or a supervisor has sent already. Who asks again later means it.
const sameSignalMs = 500;

const say = (text) => console.log(`[start] ${text}`);

async function start() {
  const needsDisplay = process.platform === 'linux' && !process.env.DISPLAY;
  installModules();
  const { program, args, isStandIn } = chooseRuntime(say);
  installSystemPackages(['player', ...(isStandIn ? ['standIn'] : []), ...(needsDisplay ? ['display'] : [])]);
  buildPlayerModule();
  const { buildApp } = await import('./build.mjs');
  await buildApp(say);

  let display = null;
  if (needsDisplay) {
    const { startDisplay } = await import('./tools/display.mjs');
    display = await startDisplay();
    say(`There is no X display here, so the app runs on a virtual one, ${display.name}`);
  }

  const app = spawn(program, [...args, ...process.argv.slice(2)], {
    cwd: callerFolder,
    stdio: 'inherit',
    // A group of its own: Ctrl+C reaches the app once, through the lines below. Windows would open a console.
    detached: process.platform !== 'win32',
    env: { ...process.env, ...(display && { DISPLAY: display.name }) },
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
    process.exit(code ?? 128 + constants.signals[signal]);
  });
}

function fail(error) {
  console.error(`[start] ${error.message}`);
  process.exit(1);
}

start().catch(fail);
