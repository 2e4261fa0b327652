/*
 * Sends HTTP requests through Node and reports their progress as events. `end` starts `#send`,
 * which gathers cookies and headers. The answer passes through `#receive` either to `#redirect`,
 * which can lead back to `#send` with a new URL, or to `#respond`, which emits 'response'. These
 * steps share the current request, the body and the abort flag, through which `abort` reaches the
 * work in progress.
 */
import { EventEmitter } from 'node:events';
import http from 'node:http';
import https from 'node:https';
import { pipeline, type Readable, type Transform } from 'node:stream';
import zlib from 'node:zlib';
import type { ClientRequestConstructorOptions, ClientRequest as ElectronRequest } from 'electron';
import { currentBrowser } from './browser';
import { readCookies, storeCookies } from './cookies';
import type { ElectronPart } from './electronPart';

const redirectStatuses = new Set([301, 302, 303, 307, 308]);

/**
 * These are factories because a decoding stream can serve just one answer.
 */
const decoders: Record<string, () => Transform> = {
  gzip: () => zlib.createGunzip(),
  deflate: () => zlib.createInflate(),
  br: () => zlib.createBrotliDecompress(),
};

/**
 * Works like Electron's `ClientRequest`, but uses Node's HTTP client. Each request has the browser's user agent
 * and, if the options ask for them, its cookies. A compressed answer is unpacked.
 */
class ClientRequest extends EventEmitter implements ElectronPart<ElectronRequest, 'end'> {
  readonly #options: ClientRequestConstructorOptions;
  readonly #headers = new Map<string, string>();
  #url: string;
  #method: string;
  #request: http.ClientRequest | null = null;
  #response: Readable | null = null;
  #isAborted = false;
  /**
   * `#redirect` sets this before it emits 'redirect' and reads it straight afterwards, so a
   * listener has to decide synchronously.
   */
  #followsRedirect = false;

  constructor(options: ClientRequestConstructorOptions | string) {
    super();
    this.#options = typeof options === 'string' ? { url: options } : options;
    this.#url = this.#options.url ?? '';
    this.#method = this.#options.method ?? 'GET';
    for (const [name, value] of Object.entries(this.#options.headers ?? {}))
      this.setHeader(name, String(value));
  }

  setHeader(name: string, value: string) {
    this.#headers.set(name.toLowerCase(), value);
  }

  getHeader(name: string) {
    return this.#headers.get(name.toLowerCase()) ?? '';
  }

  removeHeader(name: string) {
    this.#headers.delete(name.toLowerCase());
  }

  end() {
    void this.#send();
  }

  /** Works only inside a listener for 'redirect', as in Electron. */
  followRedirect() {
    this.#followsRedirect = true;
  }

  abort() {
    if (this.#isAborted) return;
    this.#isAborted = true;
    this.#request?.destroy();
    if (this.#response && !this.#response.readableEnded) {
      this.#response.emit('aborted');
      this.#response.destroy();
    }
    // The events are put off until the caller's current code has finished, so listeners added
    // right after `abort()` still get them.
    process.nextTick(() => {
      this.emit('abort');
      this.emit('close');
    });
  }

  get #usesCookies() {
    // `useSessionCookies` wins whenever it is set: false together with credentials 'include' sends
    // no cookies.
    return this.#options.useSessionCookies ?? this.#options.credentials === 'include';
  }

  async #send() {
    const cookie = this.#usesCookies ? await readCookies(this.#url) : '';
    // While the cookies are read, `abort` has no request to destroy yet, so the flag has to be
    // checked here.
    if (this.#isAborted) return;
    // Later entries win, so a header that the caller has set replaces the default of the same
    // name. This relies on the names in `#headers` being lower case.
    const headers = {
      'user-agent': currentBrowser()?.userAgent ?? 'Mozilla/5.0',
      // A range counts bytes of the uncompressed file, so the answer must not be compressed.
      'accept-encoding': this.#headers.has('range') ? 'identity' : 'gzip, deflate, br',
      ...(cookie && { cookie }),
      ...Object.fromEntries(this.#headers),
    };
    try {
      const { request } = this.#url.startsWith('https:') ? https : http;
      // Some providers' servers send invalid HTTP, which Chromium accepts.
      this.#request = request(this.#url, { method: this.#method, headers, insecureHTTPParser: true });
    } catch (error) {
      this.emit('error', error);
      return;
    }
    this.#request.on('response', (answer) => void this.#receive(answer));
    this.#request.on('error', (error) => {
      // Destroying a request can itself cause an error, which is no news after an abort. Once
      // there is a response, its body reports the broken transfer.
      if (!this.#isAborted && !this.#response) this.emit('error', error);
    });
    this.#request.end();
  }

  async #receive(answer: http.IncomingMessage) {
    const status = answer.statusCode ?? 0;
    const cookies = answer.headers['set-cookie'];
    // The cookies are stored before a redirect is followed, because `#send` reads them again for
    // the next URL.
    if (cookies && this.#usesCookies) await storeCookies(this.#url, cookies);
    const { location } = answer.headers;
    if (redirectStatuses.has(status) && location) this.#redirect(answer, status, location);
    else this.#respond(answer);
  }

  #redirect(answer: http.IncomingMessage, status: number, location: string) {
    // The body of a redirect is of no use, but it has to be drained to release the connection.
    answer.resume();
    // A relative location is resolved against the current URL: from the path /films/a, 'b' leads
    // to /films/b.
    const target = URL.canParse(location, this.#url) ? new URL(location, this.#url).href : location;
    this.#followsRedirect = (this.#options.redirect ?? 'follow') === 'follow';
    this.emit('redirect', status, this.#method, target, answer.headers);
    if (this.#isAborted) return;
    if (!this.#followsRedirect) {
      this.emit('error', new Error('Redirect was cancelled'));
      return;
    }
    this.#url = target;
    void this.#send();
  }

  #respond(answer: http.IncomingMessage) {
    // Such answers have headers but no body, so they get no decoder even if they name an encoding.
    const hasBody = this.#method !== 'HEAD' && answer.statusCode !== 204 && answer.statusCode !== 304;
    const decoder = hasBody
      ? decoders[String(answer.headers['content-encoding']).toLowerCase()]?.()
      : undefined;
    // Films are gigabytes long, so an answer that needs no decoding is passed on without a second stream.
    const body = decoder ?? answer;
    if (decoder) {
      pipeline(answer, decoder, (error) => {
        // `abort` has already emitted 'aborted' on this stream, so the flag prevents a second one.
        if (error && !this.#isAborted) decoder.emit('aborted');
      });
    }
    // Without this listener, an 'error' event would end the process. 'aborted' already reports a broken
    // transfer.
    body.on('error', () => {});
    body.once('close', () => this.emit('close'));
    // This has to be set before 'response' is emitted, so that a listener that calls `abort` ends
    // the body too.
    this.#response = body;
    const { statusCode, statusMessage, headers, httpVersion } = answer;
    // The headers are those of the server: after decoding, a content-length still counts the
    // compressed bytes.
    this.emit('response', Object.assign(body, { statusCode, statusMessage, headers, httpVersion }));
  }
}

export const net = {
  request: (options: ClientRequestConstructorOptions | string) => new ClientRequest(options),
};
