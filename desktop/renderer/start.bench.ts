import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { cpSync, existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { pathToFileURL } from 'node:url';

interface BuildTool {
  buildApp(): Promise<void>;
}
interface DisplayTool {
  startDisplay(): Promise<{ readonly name: string; close(): void }>;
}
interface RuntimeTool {
  findRuntime(hosts: { electronHost: string; standInHost: string }): {
    readonly program: string;
    readonly args: readonly string[];
    readonly isStandIn: boolean;
  };
}

const runs = 5;

// This file is bundled before it runs. The modules below can't be bundled, so they are imported at run time.
const importFile = (file: string) => import(pathToFileURL(path.resolve(file)).href);
const { chromium }: typeof import('playwright-core') = await importFile(
  'node_modules/playwright-core/index.mjs',
);
const { buildApp }: BuildTool = await importFile('scripts/build.mjs');
const { startDisplay }: DisplayTool = await importFile('scripts/tools/display.mjs');
const { findRuntime }: RuntimeTool = await importFile('scripts/tools/runtime.mjs');

/** Returns the time at which the page first showed something, in milliseconds since 1970. */
async function readFirstPaint(portFile: string) {
  const readPort = () => (existsSync(portFile) ? readFileSync(portFile, 'utf8').split('\n')[0] : '');
  while (!readPort()) await delay(20);
  const port = readPort();
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`, { noDefaults: true });
  const [context] = browser.contexts();
  const page = context?.pages()[0] ?? (await context?.waitForEvent('page'));
  if (!page) throw new Error('The app has no window.');
  await page.waitForURL(/^file/);
  await page.waitForFunction(() => performance.getEntriesByName('first-contentful-paint').length > 0);
  return page.evaluate(() => {
    const [paint] = performance.getEntriesByName('first-contentful-paint');
    return performance.timeOrigin + (paint?.startTime ?? 0);
  });
}

async function measureStart(display: string, app: string) {
  const profile = mkdtempSync(path.join(tmpdir(), 'qelvo-start-'));
  const { program, args, isStandIn } = findRuntime({
    electronHost: path.join(app, 'main/index.js'),
    standInHost: path.join(app, 'chromium/index.js'),
  });
  const launch = Date.now();
  const host = spawn(program, [...args, `--user-data-dir=${profile}`, '--remote-debugging-port=0'], {
    stdio: 'ignore',
    env: { ...process.env, DISPLAY: display },
  });
  const hasExited = once(host, 'exit');
  try {
    const portFile = path.join(profile, isStandIn ? 'chromium' : '', 'DevToolsActivePort');
    return (await readFirstPaint(portFile)) - launch;
  } finally {
    host.kill();
    await hasExited;
    rmSync(profile, { recursive: true, force: true });
  }
}

/** Copies the application, but with a page that shows only one word. Returns the copy's folder. */
function copyWithEmptyPage(app: string) {
  const copy = path.join(app, 'scripts/empty-page');
  for (const part of ['main', 'chromium', 'bridge'])
    cpSync(path.join(app, part), path.join(copy, part), { recursive: true });
  mkdirSync(path.join(copy, 'renderer'), { recursive: true });
  writeFileSync(path.join(copy, 'renderer/index.html'), '<!doctype html><title>Qelvo</title><p>Qelvo</p>');
  return copy;
}

export default {
  name: 'From launch to the first screen',
  async run() {
    await buildApp();
    const app = 'dist';
    const emptyApp = copyWithEmptyPage(app);
    const display = await startDisplay();
    const empty = [];
    const full = [];
    for (let run = 0; run < runs; run += 1) {
      empty.push(await measureStart(display.name, emptyApp));
      full.push(await measureStart(display.name, app));
    }
    display.close();
    rmSync(emptyApp, { recursive: true });
    // The fastest start is the one that other programs slowed down least.
    const [runtime, interfaceStart] = [Math.min(...empty), Math.min(...full)];
    return {
      'an empty page': `${Math.round(runtime)} ms`,
      'the interface': `${Math.round(interfaceStart)} ms, ${(interfaceStart / runtime).toFixed(2)} times that`,
    };
  },
};
