export interface StreamRetryCandidate {
  readonly url: string;
  readonly kind: 'primary' | 'format-retry' | 'protocol-retry';
}

const hlsExtension = /\.m3u8(?=$|\?)/i;
const transportStreamExtension = /\.ts(?=$|\?)/i;
/** A proxy's URL contains the stream's real URL in this query parameter. */
const nestedUrlKey = 'url';
const deepestNesting = 3;

export function streamUrlHasExtension(address: string, pattern: RegExp, depth = 0): boolean {
  const text = address.trim();
  if (pattern.test(text)) return true;
  const url = URL.parse(text);
  if (!url) return false;
  if (pattern.test(url.pathname)) return true;
  const nested = url.searchParams.get(nestedUrlKey);
  return depth < deepestNesting && !!nested && streamUrlHasExtension(nested, pattern, depth + 1);
}

export const looksLikeHlsStreamUrl = (address: string) => streamUrlHasExtension(address, hlsExtension);

export const looksLikeTransportStreamUrl = (address: string) =>
  streamUrlHasExtension(address, transportStreamExtension);

/**
 * Replaces the extension ".ts" of a channel's URL by ".m3u8", because most providers offer the channel under
 * both URLs. Null for a URL without ".ts".
 */
function tryBuildM3u8VariantUrl(address: string): string | null {
  const text = address.trim();
  const url = URL.parse(text);
  if (url && transportStreamExtension.test(url.pathname)) {
    url.pathname = url.pathname.replace(transportStreamExtension, '.m3u8');
    return url.href;
  }
  const nested = url?.searchParams.get(nestedUrlKey);
  const nestedVariant = nested && tryBuildM3u8VariantUrl(nested);
  if (url && nestedVariant) {
    url.searchParams.set(nestedUrlKey, nestedVariant);
    return url.href;
  }
  return transportStreamExtension.test(text) ? text.replace(transportStreamExtension, '.m3u8') : null;
}

function trySwapHttpProtocol(address: string) {
  const url = URL.parse(address);
  if (url?.protocol !== 'http:' && url?.protocol !== 'https:') return null;
  url.protocol = url.protocol === 'http:' ? 'https:' : 'http:';
  return url.href;
}

const isPlainHttpUrl = (address: string) => URL.parse(address)?.protocol === 'http:';

/** Returns the URLs to try for a stream, in order. There is always at least one. */
export function resolveStreamRetryCandidates(input: {
  readonly streamUrl: string;
  readonly httpsOnlyStreams: boolean;
  readonly enableProtocolRetry: boolean;
}): readonly [StreamRetryCandidate, ...StreamRetryCandidate[]] {
  const address = input.streamUrl.trim();
  const variant = tryBuildM3u8VariantUrl(address);
  const candidates: StreamRetryCandidate[] = [];
  const add = (url: string | null, kind: StreamRetryCandidate['kind']) => {
    if (!url || (input.httpsOnlyStreams && isPlainHttpUrl(url))) return;
    if (!candidates.some((candidate) => candidate.url === url)) candidates.push({ url, kind });
  };
  add(address, 'primary');
  add(variant, 'format-retry');
  if (input.enableProtocolRetry) {
    add(trySwapHttpProtocol(address), 'protocol-retry');
    add(variant && trySwapHttpProtocol(variant), 'protocol-retry');
  }
  const [first = { url: address, kind: 'primary' }, ...others] = candidates;
  return [first, ...others];
}
