// Builds the app into dist/. Only the parts whose sources have changed are built:
//   dist/main      the host process for Electron
//   dist/chromium  the host process for the system's Chromium, where there is no Electron
//   dist/bridge    the script that connects the interface with the host
//   dist/renderer  the interface
// `buildLabApp` builds the app for the lab, an invented provider: dist/main/lab.js, dist/chromium/lab.js and
// dist/labRenderer.
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import path from 'node:path';
import { fingerprint } from './tools/fingerprint.mjs';
import { iconNotices, writeNotices } from './tools/notices.mjs';
import { inRoot, labBuild } from './tools/paths.mjs';
import { describeEnvironmentSettings, pointedAtAnyLab, settingsFiles } from './tools/settings.mjs';

// Chunks of earlier builds stay for a while, because a running app can still need them.
const keepChunksMs = 60 * 60 * 1000;

const configuration = ['package.json', 'package-lock.json', 'vite.config.ts', 'scripts/build.mjs'];
const host = ['common', 'desktop/main', 'desktop/bridge'];

/** The bundler's options for a host that runs on the system's Chromium instead of Electron. */
export const onStandIn = {
  // The x11 package loads its parts by names that are made at run time, and a bundler can't follow these.
  external: ['x11'],
  alias: { electron: inRoot('desktop/chromium/index.ts') },
};

const interfaceInputs = ['desktop/renderer', 'common', 'packages', 'desktop/bridge'];
const onElectron = { external: ['electron'] };
const labHost = 'desktop/main/lab.ts';
const inLabMode = { define: { 'import.meta.env.MODE': '"lab"' } };

const hostPart = (name, output, options, input = 'desktop/main/index.ts') => ({
  name,
  inputs: options.alias ? ['desktop/chromium', ...host] : host,
  output,
  build: (file) => bundle(input, file, options),
});

const sharedParts = [
  {
    name: 'bridge',
    inputs: ['desktop/bridge'],
    output: 'dist/bridge/bridge.js',
    build: (output) =>
      bundle('desktop/bridge/bridge.ts', output, { ...onElectron, format: 'cjs', platform: 'browser' }),
  },
  {
    name: 'stand-in page',
    inputs: ['desktop/chromium'],
    output: 'dist/chromium/page.js',
    build: (output) =>
      bundle('desktop/chromium/page/index.ts', output, {
        format: 'iife',
        name: 'standIn',
        platform: 'browser',
      }),
  },
];

const appParts = [
  ...sharedParts,
  hostPart('host', 'dist/main/index.js', onElectron),
  hostPart('stand-in host', 'dist/chromium/index.js', onStandIn),
  {
    name: 'interface',
    inputs: [...interfaceInputs, ...settingsFiles],
    settings: describeEnvironmentSettings,
    output: 'dist/renderer/index.html',
    build: (output) => buildInterface(output),
  },
  {
    name: 'notices',
    inputs: [iconNotices, 'scripts/tools/notices.mjs'],
    output: 'dist/NOTICES.txt',
    build: writeNotices,
  },
];

const labHostParts = [
  ...sharedParts,
  hostPart('host for the lab', labBuild.electronHost, { ...onElectron, ...inLabMode }, labHost),
  hostPart('stand-in host for the lab', labBuild.standInHost, { ...onStandIn, ...inLabMode }, labHost),
];

const labInterfacePart = {
  name: 'interface for the lab',
  inputs: [...interfaceInputs, 'lab/settings.mjs', 'scripts/tools/settings.mjs'],
  output: labBuild.page,
  build: (output) => buildInterface(output, pointedAtAnyLab),
};

export async function bundle(
  input,
  output,
  { external = [], alias, platform = 'node', format = 'esm', name, define },
) {
  const { build } = await import('rolldown');
  const temporary = `${output}.${process.pid}`;
  await build({
    input: inRoot(input),
    platform,
    external,
    resolve: { alias },
    transform: { define },
    logLevel: 'warn',
    output: { file: temporary, format, name, codeSplitting: false },
  });
  renameSync(temporary, output);
}

async function buildInterface(output, options = {}) {
  const { build } = await import('vite');
  const folder = path.dirname(output);
  const temporary = `${folder}.${process.pid}`;
  const { NODE_ENV = '' } = process.env;
  // The test runner sets "test", from which Vite would build React's larger and slower development version.
  process.env.NODE_ENV = 'production';
  try {
    await build({
      configFile: inRoot('vite.config.ts'),
      root: inRoot('desktop/renderer'),
      logLevel: 'warn',
      build: { outDir: temporary },
      ...options,
    });
    mergeFolder(temporary, folder);
  } finally {
    process.env.NODE_ENV = NODE_ENV;
    rmSync(temporary, { recursive: true, force: true });
  }
}

/**
 * Moves a finished build over the previous one. index.html comes last, so that all files that it names are
 * already there.
 */
function mergeFolder(from, to) {
  const names = readdirSync(from, { recursive: true }).sort(
    (a, b) => Number(a === 'index.html') - Number(b === 'index.html'),
  );
  for (const name of names) {
    const source = path.join(from, name);
    if (statSync(source).isDirectory()) continue;
    mkdirSync(path.dirname(path.join(to, name)), { recursive: true });
    renameSync(source, path.join(to, name));
  }
  const current = new Set(names);
  for (const name of readdirSync(to, { recursive: true })) {
    const file = path.join(to, name);
    const stats = statSync(file);
    if (!stats.isDirectory() && !current.has(name) && Date.now() - stats.mtimeMs > keepChunksMs) rmSync(file);
  }
}

const stampOf = (part) => `${inRoot(part.output)}.stamp`;

function isCurrent(part, stamp) {
  const file = stampOf(part);
  return existsSync(inRoot(part.output)) && existsSync(file) && readFileSync(file, 'utf8') === stamp;
}

/** Builds the parts that have changed, all at the same time, and returns their names. */
async function buildParts(parts, say) {
  const stale = parts
    .map((part) => ({ part, stamp: fingerprint([...configuration, ...part.inputs], part.settings?.()) }))
    .filter(({ part, stamp }) => !isCurrent(part, stamp));
  if (stale.length > 0) say?.(`Building ${stale.map(({ part }) => part.name).join(', ')}`);
  const results = await Promise.allSettled(
    stale.map(async ({ part, stamp }) => {
      const output = inRoot(part.output);
      mkdirSync(path.dirname(output), { recursive: true });
      await part.build(output);
      writeFileSync(stampOf(part), stamp);
    }),
  );
  const failure = results.find(({ status }) => status === 'rejected');
  if (failure) throw failure.reason;
  return stale.map(({ part }) => part.name);
}

export const buildApp = (say) => buildParts(appParts, say);
export const buildLabApp = (say) => buildParts([...labHostParts, labInterfacePart], say);
/** Builds only the host, for an interface that comes from the development server. */
export const buildLabHost = (say) => buildParts(labHostParts, say);

if (process.argv[1] === import.meta.filename) {
  await buildApp((text) => console.log(text)).catch((error) => {
    console.error(error.message);
    process.exitCode = 1;
  });
}
