import path from 'node:path';
import { pathToFileURL } from 'node:url';

// `webView.mjs` uses the bundler, which can't be bundled itself. So the module is imported at run time.
const webView = pathToFileURL(path.resolve('scripts/webView.mjs')).href;
const { runInWebView }: typeof import('../../../scripts/webView.mjs') = await import(webView);

export default {
  name: 'The library in the web view (milliseconds; goals: 100 for a search or filter, a late page as the first)',
  run: () => runInWebView('packages/library/src/testing/libraryBench.page.ts', [1000, 100_000]),
};
