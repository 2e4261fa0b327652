import { parseHttpUrl } from '@qelvo/common';
import { session } from 'electron';

type Headers = Record<string, string | string[]>;

const corsHeaders = {
  'Access-Control-Allow-Origin': ['*'],
  'Access-Control-Allow-Headers': ['Authorization, Content-Type, Range'],
  'Access-Control-Allow-Methods': ['GET, HEAD, OPTIONS'],
  'Access-Control-Expose-Headers': ['Accept-Ranges, Content-Length, Content-Range'],
};
const replacedHeaders = new Set(Object.keys(corsHeaders).map((name) => name.toLowerCase()));

// Requests to these hosts keep the page's origin and referrer, because the embedded trailer player doesn't
// work without them.
const videoServiceHosts = ['youtubei.googleapis.com', 'youtube.googleapis.com'];
const videoServiceSuffixes = ['youtube.com', 'youtube-nocookie.com', 'ytimg.com', 'googlevideo.com'];

const matchesHostSuffix = (host: string, suffix: string) => host === suffix || host.endsWith(`.${suffix}`);

export function isDesktopYouTubeServiceUrl(rawUrl: string) {
  const host = parseHttpUrl(rawUrl)?.hostname;
  if (!host) return false;
  return (
    videoServiceHosts.includes(host) || videoServiceSuffixes.some((suffix) => matchesHostSuffix(host, suffix))
  );
}

export const isLoopbackUrl = (rawUrl: string) =>
  ['127.0.0.1', 'localhost', '[::1]'].includes(parseHttpUrl(rawUrl)?.hostname ?? '');

/**
 * Google Drive's own CORS headers must stay, because with `corsHeaders` the page couldn't delete files. Only
 * the path is compared, because `VITE_QELVO_DRIVE_BASE_URL` can name another server.
 */
const isDriveUrl = (rawUrl: string) =>
  /\/(?:upload\/)?drive\/v3\//.test(parseHttpUrl(rawUrl)?.pathname ?? '');

const keepsItsHeaders = (url: string) =>
  isLoopbackUrl(url) || isDesktopYouTubeServiceUrl(url) || isDriveUrl(url);

// Only a page's request has a `webContentsId`. Requests of the main process keep their headers, because some
// stream servers demand a referrer.
const isOfPage = (webContentsId: number | undefined) => webContentsId !== undefined;

const without = (headers: Headers, isDropped: (lowerCaseName: string) => boolean): Headers =>
  Object.fromEntries(Object.entries(headers).filter(([name]) => !isDropped(name.toLowerCase())));

export const appendDesktopCorsHeaders = (responseHeaders: Headers = {}): Headers => ({
  ...without(responseHeaders, (name) => replacedHeaders.has(name)),
  ...corsHeaders,
});

/** Removes the page's origin and referrer from requests to providers, and lets the page read the answers. */
export function configureDesktopMediaNetworking() {
  const filter = { urls: ['http://*/*', 'https://*/*'] };
  const { webRequest } = session.defaultSession;
  webRequest.onBeforeSendHeaders(filter, ({ url, webContentsId, requestHeaders }, callback) => {
    if (!isOfPage(webContentsId) || keepsItsHeaders(url)) return callback({});
    callback({ requestHeaders: without(requestHeaders, (name) => name === 'origin' || name === 'referer') });
  });
  webRequest.onHeadersReceived(filter, ({ url, webContentsId, responseHeaders }, callback) => {
    if (!isOfPage(webContentsId) || keepsItsHeaders(url)) return callback({});
    callback({ responseHeaders: appendDesktopCorsHeaders(responseHeaders) });
  });
}
