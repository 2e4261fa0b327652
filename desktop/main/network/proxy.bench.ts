import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import path from 'node:path';
import { Readable } from 'node:stream';
import { pathToFileURL } from 'node:url';
import { compareSpeeds } from '../testing/transferSpeed';
import { startDesktopNetworkProxy } from './proxy';

// This file is bundled before it runs. `webView.mjs` can't be bundled, because it uses the bundler itself, so
// it is imported at run time.
const webView = pathToFileURL(path.resolve('scripts/webView.mjs')).href;
const { runInWebView }: typeof import('../../../scripts/webView.mjs') = await import(webView);

const part = Buffer.alloc(1024 ** 2);
const size = 1024 * part.length;

/** Serves a film with CORS headers, so that the page can read the film without the proxy too. */
async function startSource() {
  const server = createServer((_request, response) => {
    response.writeHead(200, { 'access-control-allow-origin': '*', 'content-length': size });
    Readable.from(Array(size / part.length).fill(part)).pipe(response);
  }).listen(0, '127.0.0.1');
  await once(server, 'listening');
  return { url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/`, close: () => server.close() };
}

export default {
  name: 'A gigabyte through the loopback proxy, read by a page',
  async run() {
    const source = await startSource();
    const proxy = await startDesktopNetworkProxy();
    const read = (url: string) => runInWebView('desktop/main/testing/proxy.page.ts', url) as Promise<number>;
    try {
      return await compareSpeeds(
        () => read(source.url),
        () => read(`${proxy.baseUrl}?url=${encodeURIComponent(source.url)}`),
      );
    } finally {
      await proxy.close();
      source.close();
    }
  },
};
