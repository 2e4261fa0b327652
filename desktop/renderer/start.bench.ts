import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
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

// Found at run time: a bench is bundled, and these can't be part of a bundle.
const importFile = (file: string) => import(pathToFileURL(path.resolve(file)).href);
const { chromium }: typeof import('playwright-core') = await importFile(
  'node_modules/playwright-core/index.mjs',
);
const { buildApp }: BuildTool = await importFile('scripts/build.mjs');
const { startDisplay }: DisplayTool = await importFile('scripts/tools/display.mjs');

/** When the page began to load, and when one could see something of it. */
async function readPaint(portFile: string) {
  while (!existsSync(portFile)) await delay(20);
  const [port] = readFileSync(portFile, 'utf8').split('\n');
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`);
  const page = browser.contexts()[0]?.pages()[0];
  if (!page) throw new Error('The app has no window.');
  await page.waitForURL(/^file/);
  await page.waitForFunction(() => performance.getEntriesByName('first-contentful-paint').length > 0);
  return page.evaluate(() => {
    const [paint] = performance.getEntriesByName('first-contentful-paint');
    return { begin: performance.timeOrigin, paint: performance.timeOrigin + (paint?.startTime ?? 0) };
  });
}

async function measureStart(display: string) {
  const profile = mkdtempSync(path.join(tmpdir(), 'qelvo-start-'));
  const launch = Date.now();
  const host = spawn(
    process.execPath,
    [path.resolve('dist/chromium/index.js'), `--user-data-dir=${profile}`, '--remote-debugging-port=0'],
    { stdio: 'ignore', env: { ...process.env, DISPLAY: display } },
  );
  const hasExited = once(host, 'exit');
  try {
    const { begin, paint } = await readPaint(path.join(profile, 'chromium', 'DevToolsActivePort'));
    return { runtime: begin - launch, firstScreen: paint - launch };
  } finally {
    host.kill();
    await hasExited;
    rmSync(profile, { recursive: true, force: true });
  }
}

export default {
  name: 'From launch to the first screen',
  async run() {
    await buildApp();
    const display = await startDisplay();
    const starts = [];
    for (let run = 0; run < runs; run += 1) starts.push(await measureStart(display.name));
    display.close();
    // The fastest start is the one that was disturbed least.
    const best = starts.reduce((one, other) => (other.firstScreen < one.firstScreen ? other : one));
    return {
      'the runtime alone': `${Math.round(best.runtime)} ms`,
      'first screen': `${Math.round(best.firstScreen)} ms, ${(best.firstScreen / best.runtime).toFixed(2)} times that`,
    };
  },
};
