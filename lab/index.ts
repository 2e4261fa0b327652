import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { setTimeout } from 'node:timers/promises';
import { type Answer, json, type LabRequest, notFound, page, typed } from './answer.ts';
import { answerArt } from './artwork.ts';
import { type Catalogue, type Counts, createCatalogue } from './catalogue/catalogue.ts';
import { answerDash } from './dash.ts';
import { createDrive, type DriveFile } from './drive.ts';
import { answerFaultSwitch, createFaults, type FaultControl } from './faults.ts';
import { createFilmDatabase } from './filmDatabase.ts';
import { createPairingService } from './pairing.ts';
import { type Account, answerPanel, type Provider } from './panel.ts';
import { createPhoneService, type Phone } from './phone.ts';
import { answerPlaylist } from './playlist.ts';
import { send } from './send.ts';
import { filmDatabaseToken } from './settings.mjs';
import { type AnswerCount, createAnswerCounter, isStream } from './streamCount.ts';
import { answerStream } from './streams.ts';
import { answerUntidyPlaylist, untidyFile } from './untidyPlaylist.ts';

export type { Fault } from './faults.ts';
export { mediaFile, prepareMedia } from './media/make.ts';
export { readRange } from './media/ranges.ts';
export { answerSignInPage } from './pairing.ts';

export interface LabOptions {
  /** Any free port when left out. */
  readonly port?: number;
  /** "127.0.0.2" is this machine too, but the app treats it like the address of a distant provider. */
  readonly host?: string;
  /** Channels, films and series together, up to 200,000. */
  readonly items?: number;
  readonly account?: Account;
}

export interface LoggedRequest {
  readonly method: string;
  /** Path and query. */
  readonly url: string;
  /**
   * The `action` in the query of "player_api.php", or "login" if there is none. Undefined for other paths.
   */
  readonly action: string | undefined;
  readonly headers: Readonly<Record<string, string | string[] | undefined>>;
}

export interface Lab {
  readonly baseUrl: string;
  readonly panel: Account & { readonly url: string };
  /** The URL of an M3U list with the whole catalogue. The URL contains no user name and no password. */
  readonly m3uUrl: string;
  /** All categories, channels, films and series of this invented provider. */
  readonly catalogue: Catalogue;
  /** The URL of a short M3U list with the oddities of real ones, such as broken lines. */
  readonly untidyM3uUrl: string;
  readonly counts: Counts;
  readonly categoryCounts: Counts;
  /** Base URL of the database, base URL of its pictures ("/t/p/SIZE/FILE" follows), and an access token. */
  readonly filmDatabase: { readonly url: string; readonly imageUrl: string; readonly token: string };
  /** Imitates a person who types a provider's data on a phone. The web service for this is at `baseUrl`. */
  readonly phone: Phone;
  /** The files and folders on the imitated Google Drive, which the app finds at `baseUrl`. */
  readonly driveFiles: readonly DriveFile[];
  readonly faults: FaultControl;
  /** The latest requests, oldest first. Tests may empty this list. */
  readonly requests: LoggedRequest[];
  readonly streams: AnswerCount;
  close(): Promise<void>;
}

const ownHost = '127.0.0.1';
const loggedRequests = 5000;
const noFaults = createFaults().meet('', undefined);

export async function startLab(options: LabOptions = {}): Promise<Lab> {
  const { port = 0, items = 12_000, account = { username: 'runa.b', password: 'lighthouse' } } = options;
  const { host = ownHost } = options;
  const catalogue = createCatalogue(Math.min(200_000, Math.max(10, items)));
  const faults = createFaults();
  const requests: LoggedRequest[] = [];
  const streams = createAnswerCounter();
  const panelAnswers = createAnswerCounter();
  const server = createServer((message, response) => {
    handle(message, response).catch((error: unknown) => fail(response, error));
  });
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, host, resolve);
  });
  const baseUrl = `http://${host}:${(server.address() as AddressInfo).port}`;
  const provider: Provider = { baseUrl, account, catalogue, startedAt: Math.floor(Date.now() / 1000) };

  const panel = { url: baseUrl, ...account };
  const m3uUrl = `${baseUrl}/lists/northlight.m3u`;
  const filmDatabase = createFilmDatabase(catalogue);
  const phone = createPhoneService({ baseUrl, panel, m3uUrl });
  const pairing = createPairingService(baseUrl);
  const drive = createDrive(pairing.isKnownToken);

  async function answerRequest(request: LabRequest): Promise<Answer> {
    const [first, second = '', third = '', fourth = ''] = request.parts;
    switch (first) {
      case 'player_api.php':
        return answerPanel(provider, request);
      case 'get.php':
        return isKnown(request.url.searchParams)
          ? answerPlaylist(provider, request)
          : typed('text/plain', 'Forbidden', 403);
      case 'lists':
        return second === untidyFile ? answerUntidyPlaylist(provider) : answerPlaylist(provider, request);
      case 'art':
        return answerArt(catalogue, second, third);
      case 't': {
        const [, kind = '', file = ''] = /^(posters|scenes)-(.+)$/.exec(fourth) ?? [];
        return answerArt(catalogue, kind, file);
      }
      case '3':
        return filmDatabase.answer(request);
      case 'dash':
        return answerDash(request);
      case 'api':
        return second === 'drive' ? pairing.answerApp(request) : phone.answer(request);
      case 'phone':
        return phone.answer(request);
      case 'sign-in':
        return pairing.answerBrowser(request);
      case 'drive':
      case 'upload':
        return drive.answer(request);
      case 'youtube':
        return page('Trailer', '<p>The web service shows the trailer here.</p>');
      default:
        return (await answerStream(request, account)) ?? notFound();
    }
  }

  function isKnown(query: URLSearchParams): boolean {
    return query.get('username') === account.username && query.get('password') === account.password;
  }

  async function handle(message: IncomingMessage, response: ServerResponse): Promise<void> {
    const url = new URL(message.url ?? '/', baseUrl);
    const control = answerControl(url);
    if (control) return send(response, control, noFaults, false);

    const action = url.pathname.endsWith('/player_api.php')
      ? url.searchParams.get('action') || 'login'
      : undefined;
    const { method = 'GET', headers } = message;
    requests.push({ method, url: url.pathname + url.search, action, headers });
    if (requests.length > loggedRequests) requests.shift();
    const request: LabRequest = {
      method,
      url,
      headers,
      parts: url.pathname.split('/').slice(1).map(decodePart),
      // A browser sends an OPTIONS request before the real one. A fault that is set for only one request must
      // wait for the real one.
      faults: method === 'OPTIONS' ? noFaults : faults.meet(url.pathname, action),
      text: () => readText(message),
    };
    const lingerSeconds = request.faults.number('lingering', 8);
    const otherStreams = isStream(url) ? streams.add(response, lingerSeconds) : 0;
    const otherPanelAnswers = action ? panelAnswers.add(response) : 0;
    if (request.faults.has('silent')) return;
    const delay = request.faults.number('slow', 5000);
    if (delay !== undefined) await setTimeout(delay);
    const isBusy = otherPanelAnswers > 0 && request.faults.has('one-by-one');
    const respond = async () =>
      isBusy
        ? typed('text/plain', 'One request at a time', 429)
        : (answerFault(request, otherStreams) ?? answerRequest(request));
    const answer = await (isOpenToPages(request, host) ? openToPages(request, respond) : respond());
    await send(response, answer, request.faults, method === 'HEAD');
  }

  function answerControl(url: URL): Answer | undefined {
    if (url.pathname === '/requests') {
      return json(requests.map(({ method, url, headers }) => ({ method, url, range: headers.range })));
    }
    return answerFaultSwitch(url, faults);
  }

  return {
    baseUrl,
    panel,
    m3uUrl,
    untidyM3uUrl: `${baseUrl}/lists/${untidyFile}`,
    filmDatabase: { url: `${baseUrl}/3`, imageUrl: baseUrl, token: filmDatabaseToken },
    phone,
    driveFiles: drive.files,
    catalogue,
    counts: catalogue.counts,
    categoryCounts: {
      live: catalogue.categories.live.length,
      movie: catalogue.categories.movie.length,
      serie: catalogue.categories.serie.length,
    },
    faults,
    requests,
    streams: streams.count,
    close: () =>
      new Promise((resolve) => {
        server.close(() => resolve());
        server.closeAllConnections();
      }),
  };
}

/**
 * The answers of these services always have CORS headers, because the app's page calls the services directly.
 * Each text is the first part of a service's path.
 */
const openServices = ['3', 'dash', 'api', 'phone'];
/** Drive's answers allow other origins only when the request has an `Origin` header. */
const driveServices = ['drive', 'upload'];
const catalogueServices = ['player_api.php', 'get.php', 'lists'];

/**
 * Returns whether this server adds CORS headers to the answer. Posters and streams get them here only if the
 * server runs at 127.0.0.1. At any other address, the app adds them.
 */
function isOpenToPages({ parts: [first = ''], headers }: LabRequest, host: string) {
  if (driveServices.includes(first)) return headers.origin !== undefined;
  return openServices.includes(first) || (host === ownHost && !catalogueServices.includes(first));
}

async function openToPages({ method }: LabRequest, respond: () => Promise<Answer>): Promise<Answer> {
  const allowed = {
    'access-control-allow-origin': '*',
    'access-control-allow-methods': 'GET, POST, DELETE',
    'access-control-allow-headers': 'authorization, content-type',
  };
  const answer: Answer = method === 'OPTIONS' ? { headers: {}, body: '' } : await respond();
  return { ...answer, headers: { ...answer.headers, ...allowed } };
}

/** Returns an error or another wrong answer if one of the `faults` demands it, else undefined. */
function answerFault({ url, faults }: LabRequest, otherStreams: number): Answer | undefined {
  const status = faults.number('status', 500);
  if (status !== undefined) return typed('text/plain', `Status ${status}`, status);
  const allowed = faults.number('connections', 1);
  if (allowed !== undefined && otherStreams >= allowed)
    return typed('text/plain', 'Too many connections', 403);

  // Each redirect leads to a new request, for which the fault may no longer be set. So the URL says how many
  // redirects are left.
  const left = url.searchParams.get('redirects') ?? faults.number('redirect', 1);
  if (Number(left) > 0) {
    const next = new URL(url);
    next.searchParams.set('redirects', String(Number(left) - 1));
    return { status: 302, headers: { location: next.pathname + next.search }, body: '' };
  }
  if (faults.has('page')) return page('Welcome', '<p>This is a web page, not a playlist.</p>');
  const said = faults.text('says', '{"error":"Too many requests"}');
  if (said !== undefined) return typed('application/json', said);
  if (!faults.has('empty')) return undefined;
  return url.pathname.endsWith('/player_api.php') ? json([]) : typed('audio/x-mpegurl', '#EXTM3U\n');
}

function fail(response: ServerResponse, error: unknown): void {
  const text = error instanceof Error ? error.message : String(error);
  console.error(`lab: ${text}`);
  if (response.headersSent) response.destroy();
  else response.writeHead(503, { 'content-type': 'text/plain' }).end(text);
}

async function readText(message: IncomingMessage): Promise<string> {
  let text = '';
  for await (const chunk of message.setEncoding('utf8')) text += chunk;
  return text;
}

function decodePart(part: string): string {
  try {
    return decodeURIComponent(part);
  } catch {
    return part;
  }
}
