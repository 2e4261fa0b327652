// Which runtime starts the app: Electron where its binary is there or can be fetched, else the stand-in.
import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { inRoot } from './paths.mjs';

const installerTimeoutMs = 60_000;
const electron = inRoot('node_modules/electron');
// Lives with the package: a new version, or a fresh installation, is tried again.
const failureMark = path.join(electron, '.binary-unavailable');

function findElectron() {
  const nameFile = path.join(electron, 'path.txt');
  if (!existsSync(nameFile)) return null;
  const folder = process.env.ELECTRON_OVERRIDE_DIST_PATH || path.join(electron, 'dist');
  const binary = path.join(folder, readFileSync(nameFile, 'utf8').trim());
  return existsSync(binary) ? binary : null;
}

/** Asking for the package from plain Node would download too, but without a limit. */
function fetchElectron(say) {
  if (!existsSync(path.join(electron, 'install.js')) || existsSync(failureMark)) return;
  say('Fetching the Electron binary');
  const { status } = spawnSync(process.execPath, ['install.js'], {
    cwd: electron,
    stdio: 'ignore',
    timeout: installerTimeoutMs,
    killSignal: 'SIGKILL',
  });
  if (status === 0 && findElectron()) return;
  writeFileSync(failureMark, '');
  say('Electron can not be fetched here; the system Chromium takes its place');
}

/** The command that starts the built app, as a program and its first arguments. */
export function chooseRuntime(say) {
  // The stand-in's tests and pictures need it on machines that have Electron, too.
  if (process.env.QELVO_RUNTIME !== 'chromium') {
    if (!findElectron()) fetchElectron(say);
    const binary = findElectron();
    if (binary) {
      const rootSwitches = process.getuid?.() === 0 ? ['--no-sandbox'] : [];
      return { program: binary, args: [...rootSwitches, inRoot('.')] };
    }
  }
  return { program: process.execPath, args: [inRoot('dist/chromium/index.js')] };
}
