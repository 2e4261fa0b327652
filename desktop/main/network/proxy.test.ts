import { once } from 'node:events';
import { createServer, type RequestListener, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { gzipSync } from 'node:zlib';
import { net } from 'electron';
import { afterAll, afterEach, beforeAll, describe, expect, it, vi } from 'vitest';
import { type DesktopNetworkProxy, startDesktopNetworkProxy } from './proxy';

vi.mock('electron', () => import('../testing/electron'));

let proxy: DesktopNetworkProxy;
let upstream: Server | undefined;

beforeAll(async () => {
  proxy = await startDesktopNetworkProxy({ readManagedM3u: async () => Buffer.from('#EXTM3U\n') });
});
afterEach(() => upstream?.close());
afterAll(() => proxy.close());

async function serve(listener: RequestListener) {
  upstream = createServer(listener).listen(0, '127.0.0.1');
  await once(upstream, 'listening');
  return `http://127.0.0.1:${(upstream.address() as AddressInfo).port}`;
}

function through(url: string, referrer?: string) {
  const address = new URL(proxy.baseUrl);
  address.searchParams.set('url', url);
  if (referrer) address.searchParams.set('ref', referrer);
  return address.href;
}

describe('loopback proxy', () => {
  it('answers nobody who lacks the key of this start', async () => {
    const response = await fetch(through('http://127.0.0.1:1/').replace(/request\/[^?]+/, 'request'));
    expect(response.status).toBe(404);
    expect(response.headers.get('access-control-allow-origin')).toBeNull();
  });

  it('survives a request for an impossible address', async () => {
    const { host } = new URL(proxy.baseUrl);
    expect((await fetch(`http://${host}//`)).status).toBe(404);
  });

  it('asks a server that refuses once more as the player', async () => {
    const seen: (string | undefined)[][] = [];
    const base = await serve((request, response) => {
      seen.push([request.headers['user-agent'], request.headers.referer]);
      response.writeHead(403).end('no');
    });
    const headers = { 'user-agent': 'Browser' };
    expect((await fetch(through(base, 'http://page.example/'), { headers })).status).toBe(403);
    expect(seen).toEqual([
      ['Browser', 'http://page.example/'],
      ['mpv/0.41.0', undefined],
    ]);
  });

  it.each([
    { redirects: 5, status: 200 },
    { redirects: 6, status: 502 },
  ])('answers $status after $redirects redirects', async ({ redirects, status }) => {
    vi.spyOn(console, 'warn').mockReturnValue();
    const base = await serve((request, response) => {
      const left = Number(request.url?.slice(1));
      if (left === 0) response.end('here');
      else response.writeHead(302, { location: `/${left - 1}` }).end();
    });
    expect((await fetch(through(`${base}/${redirects}`))).status).toBe(status);
  });

  it('leads every address of an HLS playlist back through itself', async () => {
    const base = await serve((_request, response) => {
      response.setHeader('content-type', 'application/vnd.apple.mpegurl');
      response.end(
        '#EXTM3U\r\n#EXT-X-TARGETDURATION:4\r\n#EXT-X-KEY:METHOD=AES-128,URI="k.bin"\r\n../a/1.ts?t=1\r\n',
      );
    });
    const playlistUrl = `${base}/live/x.m3u8`;
    const lines = (await (await fetch(through(playlistUrl))).text()).split('\n');
    expect(lines).toEqual([
      '#EXTM3U',
      '#EXT-X-TARGETDURATION:4',
      `#EXT-X-KEY:METHOD=AES-128,URI="${through(`${base}/live/k.bin`, playlistUrl)}"`,
      through(`${base}/a/1.ts?t=1`, playlistUrl),
      '',
    ]);
  });

  it.each([
    ['lines', 'a\n'.repeat(2_000_000)],
    ['bytes', `#${'x'.repeat(9_000_000)}`],
    ['addresses in one line', `#EXT-X-KEY:${'URI="a"'.repeat(500_000)}`],
  ])('refuses an HLS playlist of too many %s', async (_what, rest) => {
    vi.spyOn(console, 'warn').mockReturnValue();
    const base = await serve((_request, response) =>
      response.end(`#EXTM3U\n#EXT-X-TARGETDURATION:4\n${rest}`),
    );
    expect((await fetch(through(`${base}/x.m3u8`))).status).toBe(502);
  });

  it('logs the word by which Electron names a network error, and nothing else of its message', async () => {
    const warn = vi.spyOn(console, 'warn').mockReturnValue();
    vi.spyOn(net, 'request').mockImplementation(() => {
      throw new Error('net::ERR_NAME_NOT_RESOLVED at /live/me/secret');
    });
    await fetch(through('http://tv.example/live/me/secret'));
    expect(warn.mock.lastCall?.[1]).toMatchObject({ code: 'net::ERR_NAME_NOT_RESOLVED' });
    expect(JSON.stringify(warn.mock.calls)).not.toContain('secret');
  });

  it('leaves a catalogue of channels as it is, however long', async () => {
    const entry = '#EXTINF:-1,One\r\nhttp://tv.example/1.ts\r\n';
    const catalogue = `#EXTM3U\r\n#EXT-X-SESSION-DATA:DATA-ID="tv"\r\n${entry.repeat(50_000)}`;
    const base = await serve((_request, response) => {
      response.setHeader('content-type', 'audio/x-mpegurl');
      response.end(catalogue);
    });
    expect(await (await fetch(through(`${base}/list.m3u`))).text()).toBe(catalogue);
  });

  it('passes on a compressed answer whole', async () => {
    const text = JSON.stringify({ names: Array.from({ length: 500 }, (_, index) => `Channel ${index}`) });
    const base = await serve((_request, response) => {
      const body = gzipSync(text);
      response.writeHead(200, { 'content-encoding': 'gzip', 'content-length': body.length }).end(body);
    });
    expect(await (await fetch(through(base))).text()).toBe(text);
  });

  it('passes on an answer whose file is named in another script', async () => {
    const base = await serve((_request, response) => {
      response.socket?.end('HTTP/1.1 200 OK\r\ncontent-disposition: filename="قنوات.m3u"\r\n\r\nlist');
    });
    expect(await (await fetch(through(base))).text()).toBe('list');
  });

  it('answers 502 for a status that it could not pass on', async () => {
    vi.spyOn(console, 'warn').mockReturnValue();
    const base = await serve((_request, response) => response.socket?.end('HTTP/1.1 099 Odd\r\n\r\nlist'));
    expect((await fetch(through(base))).status).toBe(502);
  });

  it('shows a client that the answer broke off', async () => {
    vi.spyOn(console, 'warn').mockReturnValue();
    const base = await serve((_request, response) => {
      response.writeHead(200, { 'content-length': 1000 });
      response.write('half', () => response.destroy());
    });
    const response = await fetch(through(base));
    await expect(response.text()).rejects.toThrow();
  });

  it('ends an endless stream when its client has gone', async () => {
    let hasEnded = false;
    const base = await serve((_request, response) => {
      const timer = setInterval(() => response.write('x'.repeat(1000)), 5);
      response.once('close', () => {
        clearInterval(timer);
        hasEnded = true;
      });
    });
    const client = new AbortController();
    const response = await fetch(through(base), { signal: client.signal });
    await response.body?.getReader().read();
    client.abort();
    await vi.waitFor(() => expect(hasEnded).toBe(true), { timeout: 50_000 });
  });

  it('closes while a stream is running', async () => {
    const other = await startDesktopNetworkProxy();
    const base = await serve((_request, response) => void response.write('x'));
    const address = through(base).replace(proxy.baseUrl, other.baseUrl);
    const response = await fetch(address);
    await other.close();
    await expect(response.text()).rejects.toThrow();
  });

  it('answers an imported playlist from its copy', async () => {
    const url = 'https://managed-m3u.qelvo.invalid/0b9f7d3e-3f0e-4c52-9f57-2f8f6d6f7c11/News.m3u';
    expect(await (await fetch(through(url))).text()).toBe('#EXTM3U\n');
    expect((await fetch(through(url), { method: 'PUT' })).status).toBe(405);
    expect((await fetch(through(url.replace('/News.m3u', '')))).status).toBe(404);
  });
});
