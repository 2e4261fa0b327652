/*
 * Checks an account or a playlist address over HTTP and turns failures into `ProviderAuthError`.
 * The factory binds the options to two functions that share one set of request helpers. The login
 * makes one JSON request and keeps only the expiry and the formats, which `authenticateProvider`
 * then interprets. The playlist probe tries a HEAD request first and reads part of the body only
 * when the headers don't settle the matter.
 */
import type { Provider } from '@qelvo/library';
import { type FetchImplementation, ProviderAuthError } from '../contracts';
import { buildPlayerApiUrl } from '../foundations/panel';
import { createPlaylistSearch } from '../foundations/playlistMark';
import { createRequests, resolveNetworkErrorMessage } from '../foundations/request';
import { asList, asRecord, resolvePositiveInt } from '../foundations/values';

export interface XtreamLogin {
  /** When the account expires, exactly as the server sent it. Null when the server sent nothing usable. */
  readonly expirationUnix: number | string | null;
  /**
   * Trimmed and without empty entries, but still with the server's order, case and duplicates.
   */
  readonly allowedOutputFormats: readonly string[];
}

/** Sends the requests that check an Xtream account or the URL of an M3U list. */
export interface ProviderAuthGateway {
  /**
   * An expired account still resolves here; the caller compares the date.
   */
  authenticateXtream(provider: Provider, timeoutMs: number): Promise<XtreamLogin>;
  /** Fails when the URL doesn't lead to an M3U list. */
  probePlaylistUrl(url: string, timeoutMs: number): Promise<void>;
}

export interface ProviderAuthGatewayOptions {
  readonly fetchImpl?: FetchImplementation | undefined;
  /**
   * How many bytes the probe asks for. A server may ignore the range and send more.
   */
  readonly playlistProbeBytes?: number;
}

export const defaultPlaylistProbeBytes = 1024;

const { parseHttpUrl, request, requestJson } = createRequests({
  ErrorType: ProviderAuthError,
  describeNetworkFailure: resolveNetworkErrorMessage,
  unreadableMessage: 'Unreadable server response.',
});

export const createFetchProviderAuthGateway = (
  options: ProviderAuthGatewayOptions = {},
): ProviderAuthGateway => ({
  authenticateXtream: (provider, timeoutMs) => authenticateXtreamWithFetch(provider, timeoutMs, options),
  probePlaylistUrl: (url, timeoutMs) => probePlaylistUrlWithFetch(url, timeoutMs, options),
});

export const buildXtreamAuthUrl = (baseUrl: string, username: string, password: string) =>
  buildPlayerApiUrl(parseHttpUrl(baseUrl), { username, password });

export const authenticateXtreamWithFetch = async (
  { xtreamUrl, login, password }: Provider,
  timeoutMs: number,
  { fetchImpl }: ProviderAuthGatewayOptions = {},
): Promise<XtreamLogin> => {
  const url = buildXtreamAuthUrl(xtreamUrl, login, password);
  // Nothing below reads `auth` or `status`, so a refused login has to reject here.
  const answer = await requestJson({ url, timeoutMs, fetchImpl });
  const account = asRecord(asRecord(answer).user_info);
  const formats = asList(account.allowed_output_formats).map((format) => String(format).trim());
  return {
    expirationUnix: resolveXtreamExpirationValue(account.exp_date),
    allowedOutputFormats: formats.filter((format) => format !== ''),
  };
};

/**
 * Text passes unchecked, even if it is no number. JSON such as `1e999` parses to Infinity and
 * becomes null, which the caller treats as an account without an expiry date.
 */
const resolveXtreamExpirationValue = (value: unknown) =>
  typeof value === 'string' || (typeof value === 'number' && Number.isFinite(value)) ? value : null;

export const probePlaylistUrlWithFetch = async (
  address: string,
  timeoutMs: number,
  { fetchImpl, playlistProbeBytes }: ProviderAuthGatewayOptions = {},
): Promise<void> => {
  // This stays outside the `catch` below, so an invalid address is reported and not mistaken for a
  // failed HEAD request.
  const url = parseHttpUrl(address).href;
  // Many servers don't answer HEAD requests, so a failure here says nothing about the M3U list.
  const head = await request({ url, method: 'HEAD', timeoutMs, fetchImpl }).catch(() => null);
  if (head && isKnownPlaylistContentType(head.headers.get('content-type'))) return;

  // The end of a byte range is inclusive: 1024 bytes end at 1023.
  const lastByte = resolvePositiveInt(playlistProbeBytes, defaultPlaylistProbeBytes) - 1;
  const headers = { Range: `bytes=0-${lastByte}` };
  // Unlike the HEAD request, a failure here rejects the probe.
  const response = await request({ url, headers, timeoutMs, fetchImpl });
  const search = createPlaylistSearch();
  // Reading stops once the mark is found or the search wants no more text. Without this, a live
  // stream at the address would keep the loop running.
  for await (const piece of response.readText()) {
    if (!search.read(piece) || search.isFound()) break;
  }
  if (!search.isFound()) {
    throw new ProviderAuthError('not_m3u_playlist', 'The URL does not appear to be an M3U playlist.');
  }
};

/**
 * Matches part of the value in either case, so `application/vnd.apple.mpegURL` passes. A missing
 * header doesn't match and leads to the GET request.
 */
const isKnownPlaylistContentType = (value: string | null): boolean =>
  /mpegurl|audio\/|application\/octet-stream/i.test(value ?? '');
