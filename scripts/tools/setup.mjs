// Installs and builds what the app and its tests need, and says what it does. Uses no installed packages,
// because it runs before `npm ci`.
import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync, statSync } from 'node:fs';
import path from 'node:path';
import { findChromium } from '../../desktop/chromium/executable.mjs';
import { fingerprint } from './fingerprint.mjs';
import { keepCurrent } from './keepCurrent.mjs';
import { inRoot, root } from './paths.mjs';
import { findRuntime } from './runtime.mjs';

// The folders in which the app looks for libmpv.
const machine = process.arch === 'arm64' ? 'aarch64' : 'x86_64';
const libraryFolders = ['/usr/lib', '/usr/local/lib', `/usr/lib/${machine}-linux-gnu`, '/usr/lib64'];
const hasLibrary = (name) => libraryFolders.some((folder) => existsSync(path.join(folder, name)));
const hasLibmpv = () => Boolean(process.env.QELVO_LIBMPV_PATH) || hasLibrary('libmpv.so.2');

const isOnPath = (program) =>
  (process.env.PATH ?? '').split(path.delimiter).some((folder) => existsSync(path.join(folder, program)));
const program = (name) => () => isOnPath(name);

/** Debian packages, grouped by what needs them. Each has a function that tells whether it is installed. */
const debianPackages = {
  player: {
    libmpv2: hasLibmpv,
    'g++': program('g++'),
    make: program('make'),
    python3: program('python3'),
  },
  standIn: { chromium: () => findChromium() !== null, picom: program('picom') },
  display: { xvfb: program('Xvfb'), openbox: program('openbox'), picom: program('picom') },
  // Electron refuses to encrypt without a keyring.
  keyring: { 'dbus-daemon': program('dbus-run-session'), 'gnome-keyring': program('gnome-keyring-daemon') },
  lab: { ffmpeg: program('ffmpeg') },
  // The player's tests use jemalloc to imitate Electron's allocator, and EGL to draw without a window.
  playerTests: {
    libjemalloc2: () => hasLibrary('libjemalloc.so.2'),
    'libegl-dev': () => hasLibrary('libEGL.so'),
  },
  subtitleTests: { mkvtoolnix: program('mkvmerge') },
  pictures: { imagemagick: program('import') },
  windowTests: { xdotool: program('xdotool') },
};

const say = (text) => console.log(`[setup] ${text}`);

function run(program, args, options = {}) {
  const { status, signal, error, stderr } = spawnSync(program, args, {
    cwd: root,
    stdio: 'inherit',
    ...options,
  });
  if (error) throw error;
  if (signal) throw new Error('Interrupted.');
  if (status !== 0) throw new Error(`"${[program, ...args].join(' ')}" failed.\n${stderr ?? ''}`.trim());
}

export function installModules() {
  const lock = inRoot('package-lock.json');
  keepCurrent(inRoot('node_modules/.qelvo-lock'), readFileSync(lock, 'utf8'), () => {
    // If npm has run after package-lock.json changed, the modules are already up to date.
    const installed = statSync(inRoot('node_modules/.package-lock.json'), { throwIfNoEntry: false });
    if (installed && installed.mtimeMs >= statSync(lock).mtimeMs) return;
    say('Installing node modules');
    // On Windows npm is a script, and only a shell can run it.
    const shell = process.platform === 'win32';
    run('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'], { shell });
  });
}

/** @param {(keyof typeof debianPackages)[]} needs */
export function installSystemPackages(needs) {
  if (process.platform !== 'linux') return;
  const missing = needs
    .flatMap((need) => Object.entries(debianPackages[need]))
    .flatMap(([name, isThere]) => (isThere() ? [] : [name]));
  if (missing.length > 0) installDebianPackages([...new Set(missing)]);
}

/**
 * Installs zenity, because without Electron the app shows its file dialogs with zenity or kdialog. All else
 * works without them, so a failure is only reported.
 */
export function installFileDialog() {
  if (isOnPath('zenity') || isOnPath('kdialog')) return;
  try {
    installDebianPackages(['zenity']);
  } catch (error) {
    say(`No file or folder can be chosen without zenity or kdialog. ${error.message}`);
  }
}

function installDebianPackages(missing) {
  const names = missing.join(' ');
  if (!isOnPath('apt-get')) throw new Error(`Please install what Debian calls ${names} and start again.`);
  const isRoot = process.getuid() === 0;
  if (!isRoot && spawnSync('sudo', ['-n', 'true'], { stdio: 'ignore' }).status !== 0) {
    throw new Error(`Please run "sudo apt-get install ${names}" and start again.`);
  }
  say(`Installing ${names}`);
  const apt = (...args) =>
    run(isRoot ? 'apt-get' : 'sudo', [...(isRoot ? [] : ['apt-get']), ...args], {
      stdio: ['ignore', 'ignore', 'inherit'],
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    });
  apt('update', '-q');
  // Another program may be installing packages at this moment. Then apt waits for up to 600 seconds.
  apt('install', '-qy', '--no-install-recommends', '-o', 'DPkg::Lock::Timeout=600', ...missing);
}

/** Builds the native module that plays video, if its sources have changed. */
export function buildPlayerModule() {
  const output = inRoot('desktop/native/build/Release/qelvo_mpv.node');
  keepCurrent(`${output}.stamp`, fingerprint(['desktop/native']), () => {
    say('Building the native player module');
    // If Node's headers are installed beside Node, they needn't be downloaded.
    const headers = path.resolve(path.dirname(process.execPath), '..');
    const hasHeaders = existsSync(path.join(headers, 'include/node/node_api.h'));
    const gyp = [inRoot('node_modules/node-gyp/bin/node-gyp.js'), 'rebuild', '--directory', 'desktop/native'];
    try {
      run(process.execPath, [...gyp, ...(hasHeaders ? [`--nodedir=${headers}`] : [])], { stdio: 'pipe' });
    } catch (error) {
      const advice = "it takes a C++ compiler and, the first time, the network for Node's headers";
      throw new Error(`The native player module does not build: ${advice}.\n${error.message}`);
    }
  });
}

/** What the tests of the whole app need. Only Electron needs the keyring. */
const listTestNeeds = () =>
  Object.keys(debianPackages).filter((need) => need !== 'keyring' || !findRuntime().isStandIn);

/**
 * Installs the Debian packages of the groups in `needs` and the node modules, and builds the player module if
 * `needs` contains "player". Ends the process when that fails.
 */
export function setUp(needs = listTestNeeds()) {
  try {
    installSystemPackages(needs);
    installModules();
    if (needs.includes('player')) buildPlayerModule();
  } catch (error) {
    console.error(`[setup] ${error.message}`);
    process.exit(1);
  }
}
