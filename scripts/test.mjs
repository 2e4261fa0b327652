// npm test: every check that CI runs. Independent steps run at the same time; a failed one shows its output.
import { spawn } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { constants, tmpdir } from 'node:os';
import path from 'node:path';
import { inRoot, root } from './tools/paths.mjs';
import { adviseOnAbort, findElectronRuntime, standInRuntime } from './tools/runtime.mjs';
import { setUp } from './tools/setup.mjs';

// Only Linux has X11. The journeys (tests of the whole app) and the app on the system's Chromium need it.
const hasX11 = process.platform === 'linux';
const hasProcessGroups = process.platform !== 'win32';

const selfCheckTimeoutMs = 180_000;
// Matches the messages that sound libraries print on a machine without sound.
const soundChatter = /(?:ALSA lib |\[[EW]\]\[[\d.]+\] pw\.).*\n/g;

const folder = mkdtempSync(path.join(tmpdir(), 'qelvo-test-'));
process.once('exit', () => rmSync(folder, { recursive: true, force: true, maxRetries: 10 }));

const running = new Set();
let interruptedBy = null;

/** Runs a program and resolves to its output. If the exit code is not 0, the error contains the output. */
function run(program, args, { env = {}, timeout } = {}) {
  return new Promise((resolve, reject) => {
    if (interruptedBy) return reject(new Error('Interrupted.'));
    const child = spawn(program, args, {
      cwd: root,
      stdio: ['ignore', 'pipe', 'pipe'],
      env: { ...process.env, NO_COLOR: '1', TMPDIR: folder, TEMP: folder, ...env },
      // A process group of its own, so that `endGroup` also ends what the program has started.
      detached: hasProcessGroups,
    });
    running.add(child);
    // The two outputs are collected separately. Otherwise half a line of one could end up inside a line of
    // the other.
    const texts = { stdout: '', stderr: '' };
    for (const name of ['stdout', 'stderr']) {
      child[name].setEncoding('utf8').on('data', (data) => {
        texts[name] += data;
      });
    }
    const timer =
      timeout &&
      setTimeout(() => {
        texts.stderr += `\nStopped after ${timeout / 1000} s.`;
        endGroup(child);
      }, timeout);
    child.once('error', reject);
    child.once('close', (code, signal) => {
      clearTimeout(timer);
      running.delete(child);
      const output = `${texts.stdout}\n${texts.stderr.replaceAll(soundChatter, '')}`.trim();
      if (code === 0) resolve(output);
      else {
        const advice = adviseOnAbort({ program }, signal) ?? '';
        reject(new Error(`${output || `Ended with ${code ?? signal}.`}\n${advice}`.trim()));
      }
    });
  });
}

function endGroup({ pid }) {
  try {
    process.kill(hasProcessGroups ? -pid : pid, 'SIGTERM');
  } catch {
    // The process has just ended by itself.
  }
}

const tool = (file, ...args) => run(process.execPath, [inRoot('node_modules', file), ...args]);

/** Runs the app's self-check, on a display and with data of its own. The app then ends by itself. */
async function selfCheck(runtime, expected, { args = [], env }) {
  const { startDisplay } = await import('./tools/display.mjs');
  const display = hasX11 ? await startDisplay() : null;
  try {
    const userData = `--user-data-dir=${mkdtempSync(path.join(folder, 'profile-'))}`;
    const output = await run(runtime.program, [...runtime.args, userData, ...args], {
      env: { ...env, LANGUAGE: 'en', ...(display && { DISPLAY: display.name }) },
      timeout: selfCheckTimeoutMs,
    });
    if (!output.includes(expected)) throw new Error(`"${expected}" is missing in:\n${output}`);
  } finally {
    display?.close();
  }
}

const checkInterface = (runtime) =>
  selfCheck(runtime, '[desktop-smoke] passed', {
    args: ['--qelvo-smoke'],
    env: { QELVO_DESKTOP_SMOKE: '1' },
  });

async function checkPlayer(runtime) {
  const { importScript } = await import('./tools/typescript.mjs');
  const { prepareMedia, startLab } = await importScript(inRoot('lab/index.ts'));
  // Making the media files for the first time takes longer than the self-check waits for a picture.
  await prepareMedia();
  const lab = await startLab({ items: 100 });
  const { url, username, password } = lab.panel;
  try {
    await selfCheck(runtime, '[desktop-mpv-smoke] passed', {
      env: { QELVO_DESKTOP_MPV_SMOKE_URL: `${url}/live/${username}/${password}/1001.ts` },
    });
  } finally {
    await lab.close();
  }
}

const counts = { passed: 0, failed: 0 };
const failedSteps = [];

async function step(name, work) {
  const startedAt = Date.now();
  const seconds = () => `${((Date.now() - startedAt) / 1000).toFixed(1)} s`;
  try {
    await work();
    counts.passed += 1;
    console.log(`✓ ${name}  ${seconds()}`);
    return true;
  } catch (error) {
    if (interruptedBy) return false;
    counts.failed += 1;
    failedSteps.push(name);
    console.log(`\n✗ ${name}  ${seconds()}\n${error.message}\n`);
    return false;
  }
}

const skip = (name) => console.log(`- skipped: ${name}`);

async function runTests(project) {
  const report = path.join(folder, `${project}.json`);
  try {
    await tool(
      'vitest/vitest.mjs',
      'run',
      `--project=${project}`,
      '--reporter=dot',
      '--reporter=json',
      `--outputFile.json=${report}`,
    );
  } finally {
    if (existsSync(report)) {
      const { numPassedTests, numFailedTests, testResults } = JSON.parse(readFileSync(report, 'utf8'));
      for (const { status, fullName } of testResults.flatMap((file) => file.assertionResults))
        if (status === 'skipped') skip(fullName);
      counts.passed += numPassedTests;
      // `step` itself counts a failed run as one failure, so one failed test is left out here.
      counts.failed += Math.max(0, numFailedTests - 1);
    }
  }
}

async function runSelfChecks(name, runtime, whyNot) {
  if (!runtime) return skip(`interface and player self-checks on ${name} (${whyNot})`);
  await Promise.all([
    step(`interface self-check on ${name}`, () => checkInterface(runtime)),
    step(`player self-check on ${name}`, () => checkPlayer(runtime)),
  ]);
}

async function runApp() {
  const { buildApp } = await import('./build.mjs');
  if (!(await step('build', () => buildApp()))) return;
  await runSelfChecks('the stand-in', hasX11 && standInRuntime(), 'it needs X11');
  await runSelfChecks('Electron', findElectronRuntime(), 'its binary is not there; npm start fetches it');
}

setUp();
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) {
  process.on(signal, () => {
    interruptedBy = signal;
    running.forEach(endGroup);
  });
}
await Promise.all([
  step('types', () => tool('typescript/bin/tsc', '--noEmit')),
  step('lint', () => tool('@biomejs/biome/bin/biome', 'check', '.')),
  step('unit tests', () => runTests('unit')),
  runApp(),
]);
// Journeys (tests of the whole app) come last, because they need all processors.
if (hasX11) await step('journeys', () => runTests('journeys'));
else skip('journeys (they need X11)');
if (interruptedBy) process.exit(128 + constants.signals[interruptedBy]);
const names = failedSteps.length > 0 ? `: ${failedSteps.join(', ')}` : '';
console.log(`\n${counts.passed} passed, ${counts.failed} failed${names}`);
process.exit(counts.failed > 0 ? 1 : 0);
