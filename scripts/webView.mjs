// Runs a module in a browser page, for tests and benchmarks that need what only a browser has, such as
// IndexedDB:
//
//   import { runInWebView } from '../../scripts/webView.mjs';
//   const module = fileURLToPath(new URL('./rows.page.ts', import.meta.url));
//   const result = await runInWebView(module, { rows: 100_000 });
//
// The module's default export is a function. It gets the second argument of `runInWebView`, here the object
// with `rows`. Its result must be a value that JSON can hold, or a promise of one.
import { readFileSync } from 'node:fs';
import { createServer } from 'node:http';
import { chromium } from 'playwright-core';
import { findChromium, rootSwitches } from '../desktop/chromium/executable.mjs';
import { bundleScript } from './tools/typescript.mjs';

/** Serves an empty page and `script`. A page without a server, such as about:blank, can't use IndexedDB. */
function serve(script) {
  const server = createServer((request, response) => {
    const isScript = request.url === '/module.js';
    response.writeHead(200, { 'content-type': isScript ? 'text/javascript' : 'text/html' });
    response.end(isScript ? script : '<!doctype html><title>Qelvo</title>');
  });
  return new Promise((resolve) => {
    server.listen(0, '127.0.0.1', () => resolve(server));
  });
}

export async function runInWebView(modulePath, input = null) {
  const server = await serve(readFileSync(await bundleScript(modulePath, { platform: 'browser' })));
  // An empty path makes a temporary profile, which keeps its databases on the disk. `browser.newContext`
  // would keep them in memory.
  const context = await chromium.launchPersistentContext('', {
    executablePath: findChromium() ?? undefined,
    args: [...rootSwitches],
  });
  try {
    const page = await context.newPage();
    page.on('console', (message) => console.log(message.text()));
    await page.goto(`http://127.0.0.1:${server.address().port}/`);
    // The code is a text, because a test runner rewrites the `import` in a function, and the page couldn't
    // run the result.
    return await page.evaluate(
      `import('/module.js').then((module) => module.default(${JSON.stringify(input)}))`,
    );
  } finally {
    await context.close();
    server.close();
  }
}
