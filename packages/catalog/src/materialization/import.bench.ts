import path from 'node:path';
import { pathToFileURL } from 'node:url';
import { startLab } from '@qelvo/lab';

// `webView.mjs` uses the bundler, which can't be bundled itself. So the module is imported at run time.
const webView = pathToFileURL(path.resolve('scripts/webView.mjs')).href;
const { runInWebView }: typeof import('../../../../scripts/webView.mjs') = await import(webView);

const actions = [
  'get_live_categories',
  'get_vod_categories',
  'get_series_categories',
  'get_live_streams',
  'get_vod_streams',
  'get_series',
];

export default {
  name: 'Import of 100,000 items (goal for the first: at most 1.1 times the bare puts)',
  async run() {
    const lab = await startLab({ items: 100_000 });
    const { url, username, password } = lab.panel;
    const answers: Record<string, string> = {};
    for (const action of actions) {
      const query = new URLSearchParams({ username, password, action });
      answers[action] = await fetch(`${url}/player_api.php?${query}`).then((response) => response.text());
    }
    await lab.close();
    // Measure twice, because the machine may be slower at one time than at another.
    const measure = () => runInWebView('packages/catalog/src/testing/import.page.ts', answers);
    return [await measure(), await measure()].flat();
  },
};
