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

const runs = 5;

// This file is bundled before it runs. The modules below can't be bundled, so they are imported at run time.
const importFile = (file: string) => import(pathToFileURL(path.resolve(file)).href);
const { chromium }: typeof import('playwright-core') = await importFile(
  'node_modules/playwright-core/index.mjs',
);
const { buildApp }: BuildTool = await importFile('scripts/build.mjs');
const { startDisplay }: DisplayTool = await importFile('scripts/tools/display.mjs');

/** Returns the time at which the page first showed something, in milliseconds since 1970. */
async function readFirstPaint(portFile: string) {
  const readPort = () => (existsSync(portFile) ? readFileSync(portFile, 'utf8').split('\n')[0] : '');
  while (!readPort()) await delay(20);
  const port = readPort();
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`);
  const page = browser.contexts()[0]?.pages()[0];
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
  const launch = Date.now();
  const host = spawn(
    process.execPath,
    [path.join(app, 'chromium/index.js'), `--user-data-dir=${profile}`, '--remote-debugging-port=0'],
    { stdio: 'ignore', env: { ...process.env, DISPLAY: display } },
  );
  const hasExited = once(host, 'exit');
  try {
    return (await readFirstPaint(path.join(profile, 'chromium', 'DevToolsActivePort'))) - launch;
  } finally {
    host.kill();
    await hasExited;
    rmSync(profile, { recursive: true, force: true });
  }
}

/** Copies the application, but with a page that shows only one word. Returns the copy's folder. */
function copyWithEmptyPage(app: string) {
  const copy = path.join(app, 'scripts/empty-page');
  for (const part of ['chromium', 'bridge'])
    cpSync(path.join(app, part), path.join(copy, part), { recursive: true });
  mkdirSync(path.join(copy, 'renderer'), { recursive: true });
  writeFileSync(path.join(copy, 'renderer/index.html'), '<!doctype html><title>Qelvo</title><p>Qelvo</p>');
  return copy;
}

export default {
  name: 'From launch to the first screen',
  async run() {
    await buildApp();
    const app = path.resolve('dist');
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
