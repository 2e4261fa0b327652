/*
 * Tests `requestJson` with real HTTP servers on this computer, and with a replaced `fetch` where
 * the abort signal must be observed. `serve` starts a server and leaves its closing to
 * `afterEach`, so that servers are also closed when a test fails.
 */
import { createServer, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterEach, expect, test } from 'vitest';
import { XtreamBrowseError } from '../contracts';
import { createRequests } from './request';

const { requestJson } = createRequests({
  ErrorType: XtreamBrowseError,
  describeNetworkFailure: () => 'no connection',
  unreadableMessage: 'unreadable',
});

const closers: (() => void)[] = [];
afterEach(() => {
  for (const close of closers.splice(0)) close();
});

const serve = async (listener: RequestListener) => {
  const server = createServer(listener);
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  // `close` alone would wait for connections that are still open, so these are ended first.
  closers.push(() => {
    server.closeAllConnections();
    server.close();
  });
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
};

test('a silent server ends in a time-out', async () => {
  const url = await serve(() => {});
  await expect(requestJson({ url, timeoutMs: 50 })).rejects.toMatchObject({
    name: 'XtreamBrowseError',
    code: 'network',
    message: 'The request timed out.',
  });
});

test('a body that stalls ends in a time-out, and the transfer with it', async () => {
  let signal: AbortSignal | null | undefined;
  // The stream delivers one piece and then neither continues nor closes, so the second read runs
  // into the time-out.
  const stalled = new ReadableStream({ start: (body) => body.enqueue(new TextEncoder().encode('[1,')) });
  const answer = requestJson({
    url: 'http://panel.example/',
    timeoutMs: 20,
    fetchImpl: async (_, init) => {
      signal = init?.signal;
      return new Response(stalled);
    },
  });
  await expect(answer).rejects.toMatchObject({ code: 'network' });
  // The time-out ends `readText` through its `finally`, which aborts the signal that `fetch` was
  // given.
  expect(signal?.aborted).toBe(true);
});

test('a body that is cut off is unreadable', async () => {
  const url = await serve((_, response) => {
    // The header promises 100 bytes, but the connection breaks after three.
    response.writeHead(200, { 'content-length': 100 }).write('[1,', () => response.destroy());
  });
  await expect(requestJson({ url, timeoutMs: 0 })).rejects.toMatchObject({
    code: 'unreadable_data',
    message: 'unreadable',
  });
});

test('reads a character that is split between two chunks', async () => {
  const url = await serve((_, response) => {
    // The quotes take one byte each and "é" two, so a cut after two bytes splits the letter.
    const bytes = Buffer.from('"é"');
    response.write(bytes.subarray(0, 2), () => setTimeout(() => response.end(bytes.subarray(2)), 20));
  });
  expect(await requestJson({ url, timeoutMs: 0 })).toBe('é');
});
