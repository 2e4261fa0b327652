import { parseRouteFromHash } from '../routing/routeHash';
import { isTrailerRoute } from '../routing/routeRules';

const asVideoId = (value?: string | null) => (value && /^[\w-]{10,15}$/.test(value) ? value : null);

/** Takes the id or the URL of a YouTube video. Returns the id, or null for any other text. */
export function normalizeYouTubeVideoId(value?: string | null): string | null {
  const text = value?.trim() ?? '';
  const url = URL.parse(text);
  if (!url) return asVideoId(text);
  if (url.hostname.includes('youtube.com')) return asVideoId(url.searchParams.get('v'));
  return url.hostname === 'youtu.be' ? asVideoId(url.pathname.split('/')[1]) : null;
}

export function resolveTrailerVideoId(hash: string) {
  const route = parseRouteFromHash(hash);
  return isTrailerRoute(route) ? normalizeYouTubeVideoId(route.trailerId) : null;
}

/**
 * Returns the origin of the web page that plays trailers. If `apiBaseUrl` is relative or empty, that is
 * `windowOrigin`.
 */
export function resolveTrailerEmbedOrigin(apiBaseUrl: string, windowOrigin: string): string | null {
  const pageUrl = URL.parse(windowOrigin.trim());
  const base = apiBaseUrl.trim();
  const baseUrl = base ? URL.parse(base, pageUrl?.href) : null;
  return (baseUrl ?? pageUrl)?.origin ?? null;
}

export const buildTrailerIframeUrl = (videoId: string, embedOrigin: string) =>
  `${embedOrigin.replace(/\/+$/, '')}/youtube/${encodeURIComponent(videoId)}`;

/**
 * Returns the URL of the web page that plays the trailer. `proxyUrl` turns it into a URL of the app's own
 * proxy.
 */
export function resolveTrailerIframeUrl(
  videoId: string,
  embedOrigin: string,
  proxyUrl?: (url: string) => string,
) {
  const address = buildTrailerIframeUrl(videoId, embedOrigin);
  const proxied = proxyUrl && URL.parse(proxyUrl(address) || address);
  if (!proxied) return address;
  proxied.searchParams.set('id', videoId);
  return proxied.href;
}
