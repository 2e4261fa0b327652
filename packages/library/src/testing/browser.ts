import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { createServer } from 'node:http';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { createInterface } from 'node:readline';
import { fileURLToPath } from 'node:url';
import { chromium, type Page } from 'playwright-core';
import { rolldown } from 'rolldown';
import { findChromium, rootSwitches } from '../../../../desktop/chromium/executable.mjs';

/** Serves an empty page, and the bundled module `<name>.page.ts` as `/module.js`. */
async function serveModule(name: string) {
  const bundle = await rolldown({
    input: fileURLToPath(new URL(`./${name}.page.ts`, import.meta.url)),
    platform: 'browser',
  });
  const [{ code }] = (await bundle.generate({ codeSplitting: false })).output;
  const server = createServer((request, response) => {
    const isScript = request.url === '/module.js';
    response.writeHead(200, { 'content-type': isScript ? 'text/javascript' : 'text/html' });
    response.end(isScript ? code : '<!doctype html>');
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  return server;
}

async function openPage(browser: ReturnType<typeof spawn>): Promise<Page> {
  if (browser.stderr) {
    for await (const line of createInterface(browser.stderr)) {
      const [, address] = /^DevTools listening on (\S+)/.exec(line) ?? [];
      const [context] = address ? (await chromium.connectOverCDP(address)).contexts() : [];
      if (context) return context.newPage();
    }
  }
  throw new Error('The browser did not start.');
}

/**
 * Makes a browser that runs the module `<moduleName>.page.ts`. The browser can be killed and started again
 * with the same data.
 */
export async function createTestBrowser(moduleName: string) {
  const server = await serveModule(moduleName);
  const address = server.address();
  const origin = `http://127.0.0.1:${typeof address === 'object' && address?.port}`;
  const profile = mkdtempSync(path.join(tmpdir(), 'qelvo-library-'));
  let end = async (_signal: 'SIGTERM' | 'SIGKILL') => {};

  return {
    async start() {
      const browser = spawn(
        findChromium() ?? 'chromium',
        [
          ...rootSwitches,
          '--headless',
          '--remote-debugging-port=0',
          `--user-data-dir=${profile}`,
          'about:blank',
        ],
        { stdio: ['ignore', 'ignore', 'pipe'] },
      );
      const exit = once(browser, 'exit');
      end = async (signal) => {
        browser.kill(signal);
        await exit;
      };
      const page = await openPage(browser);
      await page.goto(origin);
      return {
        page,
        kill: () => end('SIGKILL'),
        /** Calls the module's default export. */
        run: (input?: string): Promise<unknown> =>
          page.evaluate(`import('/module.js').then((module) => module.default(${JSON.stringify(input)}))`),
      };
    },
    async close() {
      await end('SIGTERM');
      server.close();
      // The browser's helper processes can still write files for a moment, so the removal may need several
      // tries.
      await rm(profile, { recursive: true, force: true, maxRetries: 20, retryDelay: 50 });
    },
  };
}
