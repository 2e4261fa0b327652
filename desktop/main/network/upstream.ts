import type { Readable } from 'node:stream';
import { finished } from 'node:stream/promises';
import { parseHttpUrl } from '@qelvo/common';
import { net } from 'electron';

export const nativePlayerUserAgent = 'mpv/0.41.0';

/** How providers refuse a stream when all of the account's connections are in use. */
export const busyStatuses: ReadonlySet<number> = new Set([403, 429, 458, 503, 509]);

const redirectLimit = 5;
const redirectStatuses = new Set([301, 302, 303, 307, 308]);

export interface UpstreamAnswer {
  readonly status: number;
  /** The keys are header names in lower case. */
  readonly headers: Readonly<Record<string, string | string[] | undefined>>;
  readonly body: Readable;
  /** The URL that answered, after redirects. */
  readonly finalUrl: string;
}

export interface UpstreamRequest {
  readonly target: URL;
  readonly method: 'GET' | 'HEAD';
  readonly headers: Readonly<Record<string, string>>;
  readonly signal: AbortSignal;
}

/**
 * Sends the request. If the provider refuses it, sends it again without a referrer and with the player's user
 * agent, because some providers refuse browsers.
 */
export async function fetchUpstream(request: UpstreamRequest): Promise<UpstreamAnswer> {
  const first = await requestUpstream(request);
  if (first.status !== 401 && first.status !== 403) return first;
  await finished(first.body.resume());
  const { referer: _referer, ...headers } = request.headers;
  return requestUpstream({ ...request, headers: { ...headers, 'user-agent': nativePlayerUserAgent } });
}

/** Sends one request and follows up to five redirects. */
export function requestUpstream({
  target,
  method,
  headers,
  signal,
}: UpstreamRequest): Promise<UpstreamAnswer> {
  return new Promise((resolve, reject) => {
    signal.throwIfAborted();
    let finalUrl = target.href;
    let redirects = 0;
    const request = net.request({
      url: target.href,
      method,
      headers: { ...headers },
      redirect: 'manual',
      credentials: 'include',
      // Some servers send a stream only if the referrer is the full URL of the HLS playlist that names it.
      referrerPolicy: 'unsafe-url',
      // Otherwise films would push everything else out of the browser's cache.
      cache: 'no-store',
    });
    const abort = () => request.abort();
    signal.addEventListener('abort', abort, { once: true });
    const fail = (error: Error) => {
      reject(error);
      request.abort();
    };

    request.on('redirect', (status, _method, location) => {
      const next = resolveRedirect(location, finalUrl);
      if (!redirectStatuses.has(status) || !next) {
        return fail(new Error('Desktop network request received an invalid redirect.'));
      }
      if (redirects >= redirectLimit) {
        return fail(new Error('Desktop network request exceeded the redirect limit.'));
      }
      redirects += 1;
      finalUrl = next;
      request.followRedirect();
    });
    request.on('error', reject);
    request.on('abort', () => reject(new Error('Desktop network request was aborted.')));
    request.on('response', (response) => {
      // `response` is a readable stream, but Electron's type declares only the stream's events.
      const body = response as unknown as Readable;
      // Without this listener, an error that comes before `body` is read would end the process.
      body.on('error', () => undefined);
      response.on('aborted', () => body.destroy(new Error('Desktop upstream response was aborted.')));
      body.once('close', () => {
        signal.removeEventListener('abort', abort);
        // An unread body would keep its connection open, and providers allow each account only a few
        // connections.
        if (!body.readableEnded) request.abort();
      });
      // A server can send any number, but Node's own server passes on only these.
      if (response.statusCode < 100 || response.statusCode > 999) {
        return fail(new Error('Desktop network request received an invalid status.'));
      }
      resolve({ status: response.statusCode, headers: response.headers, body, finalUrl });
    });
    request.end();
  });
}

function resolveRedirect(location: string, currentUrl: string) {
  try {
    return parseHttpUrl(new URL(location, currentUrl).href)?.href ?? null;
  } catch {
    return null;
  }
}
