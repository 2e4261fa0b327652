import { randomBytes } from 'node:crypto';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { pipeline } from 'node:stream/promises';
import { desktopManagedM3uHostname, parseDesktopManagedM3uSourceUrl } from '@qelvo/bridge/managedM3u';
import { parseHttpUrl, warn } from '@qelvo/common';
import { isEncodedBody, joinHeader } from './headers';
import {
  isHlsPlaylistText,
  maximumPlaylistBytes,
  mayBeHlsPlaylist,
  PlaylistTooLargeError,
  rewriteHlsPlaylistForDesktopProxy,
} from './hlsPlaylist';
import { fetchUpstream, type UpstreamAnswer } from './upstream';

export interface DesktopNetworkProxy {
  /** Callers add the query parameters "url" and, if a referrer is wanted, "ref". */
  readonly baseUrl: string;
  close(): Promise<void>;
}

interface ProxyOptions {
  /** Resolves to the stored copy of an imported M3U file, or to null if there is none. */
  readManagedM3u?(sourceId: string): Promise<Uint8Array | null>;
}

const forwardedRequestHeaders = [
  'accept',
  'accept-language',
  'cache-control',
  'if-modified-since',
  'if-none-match',
  'range',
  'user-agent',
];
const forwardedResponseHeaders = [
  'accept-ranges',
  'cache-control',
  'content-disposition',
  'content-length',
  'content-range',
  'content-type',
  'etag',
  'last-modified',
];
const answerHeaders = {
  'access-control-allow-origin': '*',
  'access-control-allow-methods': 'GET, HEAD, OPTIONS',
  'access-control-allow-headers': 'Range, Accept, Accept-Language, Cache-Control',
  'access-control-expose-headers': 'Accept-Ranges, Content-Length, Content-Range',
  'cross-origin-resource-policy': 'cross-origin',
};
const plainText = { 'content-type': 'text/plain; charset=utf-8' };

/**
 * The proxy reads this much of an M3U file to find out whether it is an HLS playlist. A list of channels may
 * be hundreds of megabytes long, so it isn't read as a whole.
 */
const playlistProbeBytes = 64 * 1024;

/** Fetches providers' URLs for the interface, because providers refuse requests from web pages. */
export async function startDesktopNetworkProxy(options: ProxyOptions = {}): Promise<DesktopNetworkProxy> {
  // The path contains a random key. Without it, any web page on this machine could read the local network
  // through the proxy.
  const path = `/request/${randomBytes(24).toString('base64url')}`;
  let baseUrl = '';
  const server = createServer((request, response) => {
    const url = parseHttpUrl(`http://127.0.0.1${request.url}`);
    if (url?.pathname !== path) return void response.writeHead(404).end();
    void answerRequest(request, response, url.searchParams, baseUrl, options);
  });
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject).listen(0, '127.0.0.1', resolve);
  });
  const address = server.address();
  if (!address || typeof address === 'string') {
    server.close();
    throw new Error('Desktop network proxy did not bind to a TCP port.');
  }
  baseUrl = `http://127.0.0.1:${address.port}${path}`;
  return {
    baseUrl,
    close: () =>
      new Promise((resolve) => {
        server.close(() => resolve());
        // A live stream doesn't end by itself, and the server can't close while a connection is open.
        server.closeAllConnections();
      }),
  };
}

async function answerRequest(
  request: IncomingMessage,
  response: ServerResponse,
  query: URLSearchParams,
  baseUrl: string,
  options: ProxyOptions,
) {
  for (const [name, value] of Object.entries(answerHeaders)) response.setHeader(name, value);
  if (request.method === 'OPTIONS') return void response.writeHead(204).end();
  const target = parseHttpUrl(query.get('url'));
  if (!target) return void response.writeHead(400, plainText).end('Invalid desktop network target.');
  if (
    target.protocol === 'https:' &&
    target.host === desktopManagedM3uHostname &&
    !target.username &&
    !target.password
  ) {
    return answerManagedM3u(request, response, target, options);
  }

  const gone = new AbortController();
  response.once('close', () => gone.abort());
  try {
    const upstream = await fetchUpstream({
      target,
      method: request.method === 'HEAD' ? 'HEAD' : 'GET',
      headers: selectRequestHeaders(request, parseHttpUrl(query.get('ref'))),
      signal: gone.signal,
    });
    response.statusCode = upstream.status;
    copyResponseHeaders(upstream, response);
    await writeResponseBody(request, response, upstream, baseUrl);
  } catch (error) {
    if (gone.signal.aborted) return;
    const { name, message, code } = error as NodeJS.ErrnoException;
    warn('[desktop-network] upstream request failed', name, {
      protocol: target.protocol,
      hostname: target.hostname,
      // Electron's errors have no `code`. Only this word is taken from their message, because the message may
      // contain the URL.
      code: code ?? /net::ERR_\w+/.exec(message)?.[0],
    });
    // A body that ends early must not look complete, so a started answer is cut off.
    if (response.headersSent) response.destroy();
    else {
      for (const header of forwardedResponseHeaders) response.removeHeader(header);
      response.writeHead(502, plainText).end('Desktop network request failed.');
    }
  }
}

function selectRequestHeaders(request: IncomingMessage, referrer: URL | null) {
  const headers: Record<string, string> = {};
  for (const name of forwardedRequestHeaders) {
    const value = request.headers[name];
    if (typeof value === 'string' && value) headers[name] = value;
  }
  if (referrer) headers.referer = referrer.href;
  return headers;
}

function copyResponseHeaders({ headers }: UpstreamAnswer, response: ServerResponse) {
  const isDecoded = isEncodedBody(headers);
  for (const name of forwardedResponseHeaders) {
    // Node refuses a header with letters outside Latin-1, such as a Greek file name in `content-disposition`.
    const value = joinHeader(headers[name]).replace(/[^\t\x20-\x7E\x80-\xFF]/g, '_');
    if (value && !(isDecoded && name === 'content-length')) response.setHeader(name, value);
  }
}

async function writeResponseBody(
  request: IncomingMessage,
  response: ServerResponse,
  { body, headers, finalUrl }: UpstreamAnswer,
  baseUrl: string,
) {
  if (request.method === 'HEAD' || !mayBeHlsPlaylist(joinHeader(headers['content-type']), finalUrl)) {
    return pipeline(body, response);
  }
  const chunks = body.iterator({ destroyOnReturn: false });
  const head = await readUpTo(chunks, playlistProbeBytes);
  if (!isHlsPlaylistText(head.toString('utf8'))) {
    return pipeline(chain(head, chunks), response);
  }
  const bytes = await readUpTo(chunks, maximumPlaylistBytes, head);
  if (bytes.length >= maximumPlaylistBytes) throw new PlaylistTooLargeError();
  response.removeHeader('content-length');
  response.end(rewriteHlsPlaylistForDesktopProxy(bytes.toString('utf8'), finalUrl, baseUrl));
}

type Chunks = AsyncIterator<Buffer> & AsyncIterable<Buffer>;

async function readUpTo(chunks: Chunks, limit: number, start: Buffer = Buffer.alloc(0)) {
  const parts: Buffer[] = [start];
  for (let length = start.length; length < limit; ) {
    const { done, value } = await chunks.next();
    if (done) break;
    parts.push(value);
    length += value.length;
  }
  return Buffer.concat(parts);
}

async function* chain(head: Buffer, rest: AsyncIterable<Buffer>) {
  yield head;
  yield* rest;
}

async function answerManagedM3u(
  request: IncomingMessage,
  response: ServerResponse,
  target: URL,
  { readManagedM3u }: ProxyOptions,
) {
  const source = parseDesktopManagedM3uSourceUrl(target.href);
  const notFound = () => response.writeHead(404, plainText).end('Managed M3U source not found.');
  if (!source || !readManagedM3u) return void notFound();
  if (request.method !== 'GET' && request.method !== 'HEAD') {
    return void response.writeHead(405, { allow: 'GET, HEAD' }).end();
  }
  const bytes = await readManagedM3u(source.sourceId);
  if (!bytes) return void notFound();
  response
    .writeHead(200, {
      'content-type': 'application/x-mpegURL; charset=utf-8',
      'content-length': bytes.byteLength,
      'cache-control': 'no-store',
    })
    .end(request.method === 'HEAD' ? undefined : bytes);
}
