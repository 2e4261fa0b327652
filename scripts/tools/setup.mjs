// Gets ready what the app and its tests need and says what it does. Plain Node: it works before `npm ci`.
import { execFileSync, spawnSync } from 'node:child_process';
import { existsSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { fingerprint } from './fingerprint.mjs';
import { inRoot, root } from './paths.mjs';

const machine = { x64: 'x86_64', arm64: 'aarch64' }[process.arch] ?? process.arch;

// What each Debian package is asked for by: a program on the PATH or a file.
const debianPackages = {
  chromium: '/usr/lib/chromium/chromium',
  xvfb: 'Xvfb',
  openbox: 'openbox',
  picom: 'picom',
  libmpv2: `/usr/lib/${machine}-linux-gnu/libmpv.so.2`,
  'g++': 'g++',
  make: 'make',
  python3: 'python3',
  ffmpeg: 'ffmpeg',
  imagemagick: 'import',
};

const say = (text) => console.log(`[setup] ${text}`);

const isThere = (place) =>
  place.startsWith('/')
    ? existsSync(place)
    : (process.env.PATH ?? '').split(path.delimiter).some((folder) => existsSync(path.join(folder, place)));

function run(program, args, options = {}) {
  const { status, error } = spawnSync(program, args, { cwd: root, stdio: 'inherit', ...options });
  if (error) throw error;
  if (status !== 0) throw new Error(`"${[program, ...args].join(' ')}" failed.`);
}

function installModules() {
  const lock = inRoot('package-lock.json');
  const stamp = inRoot('node_modules/.qelvo-lock');
  const wanted = readFileSync(lock, 'utf8');
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === wanted) return;
  // Someone who has just run npm has what the lock file asks for.
  const installed = statSync(inRoot('node_modules/.package-lock.json'), { throwIfNoEntry: false });
  if (!installed || installed.mtimeMs < statSync(lock).mtimeMs) {
    say('Installing node modules');
    run('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error']);
  }
  writeFileSync(stamp, wanted);
}

function installSystemPackages() {
  if (process.platform !== 'linux') return;
  const missing = Object.keys(debianPackages).filter((name) => !isThere(debianPackages[name]));
  if (missing.length === 0) return;
  const isRoot = process.getuid() === 0;
  const hasSudo = !isRoot && spawnSync('sudo', ['-n', 'true'], { stdio: 'ignore' }).status === 0;
  if (!isThere('apt-get') || !(isRoot || hasSudo)) {
    throw new Error(`Please run "sudo apt-get install ${missing.join(' ')}" and start again.`);
  }
  say(`Installing ${missing.join(', ')}`);
  const apt = (...args) =>
    run(isRoot ? 'apt-get' : 'sudo', [...(isRoot ? [] : ['apt-get']), ...args], {
      stdio: ['ignore', 'ignore', 'inherit'],
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    });
  apt('update', '-q');
  apt('install', '-qy', '--no-install-recommends', ...missing);
}

/** The module that plays video; without it the app runs and says that it can't play. */
export function buildPlayerModule() {
  if (!existsSync(inRoot('desktop/native/binding.gyp'))) return;
  const output = inRoot('desktop/native/build/Release/qelvo_mpv.node');
  const stamp = `${output}.stamp`;
  const wanted = fingerprint(['desktop/native']);
  if (existsSync(output) && existsSync(stamp) && readFileSync(stamp, 'utf8') === wanted) return;
  say('Building the native player module');
  // Node's own headers, where they are, spare a download.
  const headers = path.resolve(path.dirname(process.execPath), '..');
  const nodedir = existsSync(path.join(headers, 'include/node/node_api.h')) ? [`--nodedir=${headers}`] : [];
  try {
    execFileSync(
      process.execPath,
      [
        inRoot('node_modules/node-gyp/bin/node-gyp.js'),
        'rebuild',
        '--directory',
        'desktop/native',
        ...nodedir,
      ],
      { cwd: root, stdio: 'pipe' },
    );
  } catch (error) {
    throw new Error(`The native player module does not build.\n${error.stderr ?? error.message}`);
  }
  writeFileSync(stamp, wanted);
}

/** Whatever programs and packages are missing. */
export function setUp() {
  installSystemPackages();
  installModules();
}
