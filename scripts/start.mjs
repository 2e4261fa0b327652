// npm start: gets ready whatever is missing, builds what has changed and starts the app. Everything after
// `--` goes to the app: `npm start -- --user-data-dir=/some/folder` keeps its data there.
import { spawn } from 'node:child_process';
import { constants } from 'node:os';
import { chooseRuntime } from './tools/runtime.mjs';
import { buildPlayerModule, setUp } from './tools/setup.mjs';

const say = (text) => console.log(`[start] ${text}`);

async function start() {
  setUp();
  buildPlayerModule();
  const { buildApp } = await import('./build.mjs');
  await buildApp(say);
  const { program, args } = chooseRuntime(say);

  let display = null;
  if (process.platform === 'linux' && !process.env.DISPLAY && !process.env.WAYLAND_DISPLAY) {
    const { startDisplay } = await import('./tools/display.mjs');
    display = await startDisplay();
    say(`There is no display here, so the app runs on a virtual one, ${display.name}`);
  }

  const app = spawn(program, [...args, ...process.argv.slice(2)], {
    stdio: 'inherit',
    // A group of its own: Ctrl+C reaches the app once, through the lines below.
    detached: true,
    env: { ...process.env, ...(display && { DISPLAY: display.name }) },
  });
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => app.kill(signal));
  app.on('exit', (code, signal) => {
    display?.close();
    process.exit(code ?? 128 + constants.signals[signal]);
  });
}

start().catch((error) => {
  console.error(`[start] ${error.message}`);
  process.exit(1);
});
