import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import path from 'node:path';
import { pathToFileURL } from 'node:url';
import { startLab } from '../../../../lab/index.ts';

// Found at run time: a bench is bundled, and the tool that bundles pages can't be part of a bundle.
const webView = pathToFileURL(path.resolve('scripts/web-view.mjs')).href;
const { runInWebView }: typeof import('../../../../scripts/web-view.mjs') = await import(webView);

export default {
  name: 'Import of 100,000 items',
  async run() {
    const lab = await startLab({ items: 100_000 });
    const { url, username, password } = lab.panel;
    // A page may not read a panel's answers; the app's loopback proxy lets it, and this one here.
    const proxy = createServer(async (request, response) => {
      const answer = await fetch(url + request.url);
      response.writeHead(answer.status, { 'access-control-allow-origin': '*' });
      for await (const piece of answer.body ?? []) response.write(piece);
      response.end();
    });
    await new Promise<void>((resolve) => proxy.listen(0, '127.0.0.1', resolve));
    const panel = `http://127.0.0.1:${(proxy.address() as AddressInfo).port}`;
    const page = 'packages/catalog/src/materialization/import.page.ts';
    try {
      return await runInWebView(page, { xtreamUrl: panel, login: username, password });
    } finally {
      proxy.close();
      await lab.close();
    }
  },
};
