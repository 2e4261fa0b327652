import { spawn } from 'node:child_process';
import { randomInt } from 'node:crypto';
import { once } from 'node:events';
import { promisify } from 'node:util';
import { inRoot } from './paths.mjs';

/**
 * Moves the pointer from the middle of the display into a corner. Otherwise, the element under it would look
 * hovered.
 */
async function hidePointer(display) {
  const { default: x11 } = await import('x11');
  const { client, screen } = await promisify(x11.createClient)({ display });
  const [{ root, pixel_width: width, pixel_height: height }] = screen;
  client.WarpPointer(0, root, 0, 0, 0, 0, width, height);
  await promisify(client.GetInputFocus).call(client);
  client.close();
}

// Runs Xvfb until this process ends: then the shell's input closes, `cat` ends, and `kill` ends Xvfb. After
// `exec 3>&-` only Xvfb holds pipe 3, so this pipe closes if Xvfb fails.
const untilWeEnd = 'Xvfb "$@" & exec 3>&-; cat; kill $!';

/**
 * Starts Xvfb with a random display number. If a number were used again at once, the Xvfb that had it before
 * could still delete the new socket.
 */
async function startServer(size, attempts = 3) {
  const name = `:${randomInt(100, 20_000)}`;
  const screen = [name, '-displayfd', '3', '-noreset', '-nolisten', 'tcp', '-screen', '0', `${size}x24`];
  const extensions = ['Composite', 'RENDER', 'GLX'].flatMap((extension) => ['+extension', extension]);
  const server = spawn('sh', ['-c', untilWeEnd, 'sh', ...screen, ...extensions], {
    stdio: ['pipe', 'ignore', 'ignore', 'pipe'],
    detached: true,
  });
  const [number] = await Promise.race([once(server.stdio[3], 'data'), once(server.stdio[3], 'end')]);
  if (number) return { name, server };
  server.stdin.end();
  if (attempts > 1) return startServer(size, attempts - 1);
  throw new Error('The virtual display (Xvfb) did not start.');
}

/**
 * Lets windows be transparent. The process that is started here exits as soon as picom is ready; picom itself
 * runs on in the background until the display ends.
 */
async function startCompositor(name) {
  const compositor = spawn('picom', ['--daemon', '--config', '/dev/null', '--backend', 'xrender'], {
    stdio: 'ignore',
    env: { ...process.env, DISPLAY: name },
  });
  const [code] = await once(compositor, 'exit');
  if (code !== 0) throw new Error('The compositor (picom) did not start.');
}

/**
 * Starts a virtual X display with a window manager.
 * @param {{ size?: string, bare?: boolean, isComposited?: boolean }} [options] `bare`: windows fill the display
 * and have no frame. `isComposited`: windows can be transparent. Electron needs this to show a video, and the
 * stand-in brings a compositor of its own.
 */
export async function startDisplay({ size = '1440x900', bare = false, isComposited = false } = {}) {
  const { name, server } = await startServer(size);
  const settings = bare ? ['--config-file', inRoot('scripts/tools/bareWindows.xml')] : [];
  const manager = spawn('openbox', ['--sm-disable', ...settings], {
    stdio: 'ignore',
    detached: true,
    env: { ...process.env, DISPLAY: name },
  });
  manager.on('error', () => {});
  if (bare) await hidePointer(name);
  if (isComposited) await startCompositor(name);
  server.unref();
  manager.unref();
  return {
    name,
    close: () => server.stdin.end(),
  };
}
