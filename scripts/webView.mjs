// Runs a module in a real page, for tests and benches of what Node doesn't have, such as IndexedDB:
//
//   import { runInWebView } from '../../scripts/webView.mjs';
//   const result = await runInWebView(fileURLToPath(new URL('./rows.page.ts', import.meta.url)), { rows: 100_000 });
//
// The module's default export gets the second argument and returns, perhaps later, what JSON can hold.
import { readFileSync } from 'node:fs';
import { createServer } from 'node:http';
import { chromium } from 'playwright-core';
import { findChromium, rootSwitches } from '../desktop/chromium/executable.mjs';
import { bundleScript } from './tools/typescript.mjs';

/** A page on a secure origin, which file addresses and empty pages are not. */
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
  // A profile on disk, which goes with the browser: a private window would keep its databases in memory.
  const context = await chromium.launchPersistentContext('', {
    executablePath: findChromium() ?? undefined,
    args: [...rootSwitches],
  });
  try {
    const page = await context.newPage();
    page.on('console', (message) => console.log(message.text()));
    await page.goto(`http://127.0.0.1:${server.address().port}/`);
    // As a text: a test runner rewrites the imports of its modules, and the page would get the result.
    return await page.evaluate(
      `import('/module.js').then((module) => module.default(${JSON.stringify(input)}))`,
    );
  } finally {
    await context.close();
    server.close();
  }
}
