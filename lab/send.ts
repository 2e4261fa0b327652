import type { ServerResponse } from 'node:http';
import { setTimeout } from 'node:timers/promises';
import { promisify } from 'node:util';
import { gzip } from 'node:zlib';
import type { Answer, Body } from './answer.ts';
import type { MetFaults } from './faults.ts';

const compress = promisify(gzip);
/**
 * A test can make the server cut or stall an answer after a part of its length, such as half. A live stream
 * has no length, so this many bytes count as its length.
 */
const endlessCut = 1024 * 1024;

/** Sends the answer. Some `faults` change its body, or cut it off. */
export async function send(
  response: ServerResponse,
  answer: Answer,
  faults: MetFaults,
  isHead: boolean,
): Promise<void> {
  const headers: Record<string, string> = { ...answer.headers };
  let { body } = answer;
  const limit = faults.number('cut', 0.5) ?? faults.number('stall', 0.5);

  const type = faults.text('type', 'text/html');
  if (type !== undefined) headers['content-type'] = type;
  if (faults.has('gzip') && !answer.endless) {
    body = await compress(await collect(body));
    headers['content-encoding'] = 'gzip';
    delete headers['content-length'];
  }
  // `limit` can be a part of the body, such as half. So the whole body is collected first, to know its
  // length.
  if (limit !== undefined && !answer.endless && !headers['content-length']) body = await collect(body);
  if (typeof body === 'string') body = Buffer.from(body);
  if (Buffer.isBuffer(body)) headers['content-length'] = String(body.length);

  response.writeHead(answer.status ?? 200, headers);
  if (isHead) {
    response.end();
    return;
  }

  const length = answer.endless ? endlessCut : Number(headers['content-length']);
  const end = limit === undefined ? Number.POSITIVE_INFINITY : limit > 1 ? limit : Math.floor(length * limit);
  const rate = faults.number('throttle', 250_000);
  let sent = 0;
  for await (const chunk of Buffer.isBuffer(body) ? [body] : body) {
    const bytes = typeof chunk === 'string' ? Buffer.from(chunk) : chunk;
    const allowed = bytes.subarray(0, end - sent);
    if (!(await write(response, allowed, rate))) return;
    sent += allowed.length;
    if (sent < end) continue;
    if (faults.has('cut')) response.destroy();
    return;
  }
  response.end();
}

/** Returns false when the client has closed the connection. */
async function write(response: ServerResponse, bytes: Buffer, rate: number | undefined): Promise<boolean> {
  const step = rate === undefined ? bytes.length : Math.max(1, Math.floor(rate / 10));
  for (let start = 0; start < bytes.length; start += step) {
    if (response.destroyed) return false;
    await flushed(response, bytes.subarray(start, start + step));
    if (rate !== undefined) await setTimeout(100);
  }
  return !response.destroyed;
}

/**
 * Waits until the operating system has taken the bytes. Bytes that still wait in Node would be lost when a
 * fault cuts the connection.
 */
function flushed(response: ServerResponse, bytes: Buffer): Promise<void> {
  return new Promise((resolve) => {
    const done = () => {
      response.off('close', done);
      resolve();
    };
    response.on('close', done);
    response.write(bytes, done);
  });
}

async function collect(body: Body): Promise<Buffer> {
  if (typeof body === 'string') return Buffer.from(body);
  if (Buffer.isBuffer(body)) return body;
  const chunks: Buffer[] = [];
  for await (const chunk of body) chunks.push(typeof chunk === 'string' ? Buffer.from(chunk) : chunk);
  return Buffer.concat(chunks);
}
