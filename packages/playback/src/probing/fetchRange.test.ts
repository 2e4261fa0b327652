import { once } from 'node:events';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { Readable } from 'node:stream';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { fetchRange, headRange } from './fetchRange';
import { fetchMediaInfoRange } from './mediaInfo/chunkReader';
import { fileUrl, replace } from './testing/serveFile';

// Time-outs are off here. On a busy machine, a time-out could end a request before it reaches the tested
// limit.
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  return vi.useRealTimers;
});

function recordLog() {
  const { mock } = vi.spyOn(console, 'warn').mockReturnValue();
  return () => JSON.stringify(mock.calls);
}

/** Starts a server that answers a request with an endless body. */
async function serveEndlessly(status: number, headers: Record<string, number>) {
  const server = createServer().listen(0, '127.0.0.1');
  onTestFinished(() => void server.close());
  await once(server, 'listening');
  const hasLeft = new Promise((resolve) => {
    server.once('request', (_request, response: ServerResponse) => {
      const piece = Buffer.alloc(1 << 20);
      const endless = new Readable({ read: () => endless.push(piece) });
      endless.pipe(response.writeHead(status, headers)).once('close', resolve);
    });
  });
  return { url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/film`, hasLeft };
}

const readers = {
  subtitles: (url: string) => fetchRange(url, headRange),
  'media information': (url: string) => fetchMediaInfoRange(url, 0, 1000),
};

it.each<[keyof typeof readers, number, Record<string, number>, string]>([
  ['subtitles', 200, {}, 'response-body-byte-limit-exceeded'],
  ['subtitles', 200, { 'content-length': 5e9 }, 'oversized-response'],
  ['subtitles', 403, {}, 'range-fetch-failed'],
  ['media information', 200, {}, 'range-ignored-unknown-length'],
  ['media information', 206, { 'content-length': 5e9 }, 'range-response-oversized-content-length'],
  ['media information', 206, {}, 'response-body-byte-limit-exceeded'],
  ['media information', 404, {}, 'Failed to fetch media chunk: 404'],
])('hangs up on an endless answer for %s: %i %j', async (reader, status, headers, reason) => {
  const readLog = recordLog();
  const { url, hasLeft } = await serveEndlessly(status, headers);
  expect(await readers[reader](url)).toBeNull();
  await hasLeft;
  expect(readLog()).toContain(reason);
});

it('waits six seconds for the headers, and six more for the body', async () => {
  const readLog = recordLog();
  replace(globalThis, 'fetch', async (_url, init) => {
    await new Promise((resolve) => setTimeout(resolve, 5999));
    const start = (body: ReadableStreamDefaultController) =>
      init?.signal?.addEventListener('abort', body.error.bind(body));
    return new Response(new ReadableStream({ start }));
  });
  const onEnd = vi.fn();
  void fetchRange(fileUrl, headRange).then(onEnd);
  await vi.advanceTimersByTimeAsync(11_998);
  expect(onEnd).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(onEnd).toHaveBeenCalledWith(null);
  expect(readLog()).toContain('"timeoutMs":6000,"reason":"timeout"');
});

it('keeps the password out of the log when a failure quotes the address', async () => {
  const readLog = recordLog();
  expect(await fetchRange('http://runa:secret@127.0.0.1/secret/7.mkv', headRange)).toBeNull();
  expect(readLog()).toMatch(/"reason":"[^"]*127\.0\.0\.1/);
  expect(readLog()).not.toContain('secret');
});
