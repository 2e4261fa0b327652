// Chooses what the app runs on: Electron if its binary is there or can be downloaded, otherwise the system's
// Chromium, the "stand-in".
import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { inRoot } from './paths.mjs';

// Long enough for a slow connection. Without a network, the installer gives up by itself after a few seconds.
const installerTimeoutMs = 10 * 60 * 1000;
// After a failure, the download is tried again only the next day. Otherwise, each start would wait for it.
const retryAfterMs = 24 * 60 * 60 * 1000;
const electron = inRoot('node_modules/electron');
const failureMark = path.join(electron, '.binary-unavailable');

function findElectron() {
  const nameFile = path.join(electron, 'path.txt');
  if (!existsSync(nameFile)) return null;
  const folder = process.env.ELECTRON_OVERRIDE_DIST_PATH || path.join(electron, 'dist');
  const binary = path.join(folder, readFileSync(nameFile, 'utf8').trim());
  return existsSync(binary) ? binary : null;
}

/**
 * Runs Electron's installer with a time limit. `require('electron')` would download the binary too, but
 * without a limit.
 */
function fetchElectron(say) {
  const failure = statSync(failureMark, { throwIfNoEntry: false });
  if (failure && Date.now() - failure.mtimeMs < retryAfterMs) return null;
  say('Fetching the Electron binary, some 120 MB');
  const { signal, stderr } = spawnSync(process.execPath, ['install.js'], {
    cwd: electron,
    stdio: ['ignore', 'ignore', 'pipe'],
    encoding: 'utf8',
    timeout: installerTimeoutMs,
    killSignal: 'SIGKILL',
  });
  const binary = findElectron();
  if (binary) return binary;
  const stack = /^ +at .*\n?/gm;
  const reason = signal ? 'it took too long' : stderr.replace(stack, '').trim();
  if (process.platform !== 'linux') {
    throw new Error(
      `Electron can not be fetched: ${reason}\nPlease look at the network connection and start again.`,
    );
  }
  writeFileSync(failureMark, '');
  say(`Electron can not be fetched: ${reason}`);
  return null;
}

function switchesOfElectron() {
  if (process.platform !== 'linux') return [];
  // The app places the player's window below the interface. X11 allows that, but Wayland doesn't.
  return ['--ozone-platform=x11', ...(process.getuid() === 0 ? ['--no-sandbox'] : [])];
}

const appHosts = { electronHost: '.', standInHost: 'dist/chromium/index.js' };

const onElectron = (binary, { electronHost }) => ({
  program: binary,
  args: [...switchesOfElectron(), inRoot(electronHost)],
  isStandIn: false,
});

export const standInRuntime = ({ standInHost } = appHosts) => ({
  program: process.execPath,
  args: [inRoot(standInHost)],
  isStandIn: true,
});

/**
 * Returns the command that starts the built app on Electron, or null if Electron isn't installed. Downloads
 * nothing.
 */
export function findElectronRuntime(hosts = appHosts) {
  const binary = findElectron();
  return binary && onElectron(binary, hosts);
}

// QELVO_RUNTIME=chromium chooses the system's Chromium even if Electron is installed.
const wantsStandIn = () => process.env.QELVO_RUNTIME === 'chromium';

/** Returns the command that starts the app: on Electron if it is installed, otherwise on the system's Chromium. */
export const findRuntime = (hosts = appHosts) =>
  (!wantsStandIn() && findElectronRuntime(hosts)) || standInRuntime(hosts);

/**
 * Returns the command that starts the app: on Electron if it is there or can be downloaded, otherwise on the
 * system's Chromium. `hosts` names the script for each of the two.
 */
export function chooseRuntime(say, hosts = appHosts) {
  if (wantsStandIn()) return standInRuntime(hosts);
  const binary = findElectron() ?? fetchElectron(say);
  if (binary) return onElectron(binary, hosts);
  say(
    "The system's Chromium takes Electron's place. Under GNOME or KDE you only hear a video and don't see it.",
  );
  say('To try Electron again, run "node node_modules/electron/install.js".');
  return standInRuntime(hosts);
}

/**
 * Returns advice for the user if `signal` can mean that Electron's sandbox has failed, otherwise null. On
 * some systems (Ubuntu 24.04) its helper program must belong to root, and npm can't install it that way.
 */
export function adviseOnAbort({ program }, signal) {
  if (signal !== 'SIGTRAP' && signal !== 'SIGABRT') return null;
  const helper = path.join(path.dirname(program), 'chrome-sandbox');
  const stats = statSync(helper, { throwIfNoEntry: false });
  if (!stats) return null;
  const problem = 'If Electron has stopped because of its sandbox helper';
  // Electron cuts the helper's path at each space, and then finds no program there.
  if (helper.includes(' '))
    return `${problem}, move this project to a folder without a space in its path and start again.`;
  const setUserId = 0o4000;
  if (stats.uid === 0 && stats.mode & setUserId) return null;
  const quoted = `'${helper.replaceAll("'", "'\\''")}'`;
  const command = `sudo chown root ${quoted} && sudo chmod 4755 ${quoted}`;
  return `${problem}, run this and start again:\n  ${command}`;
}
