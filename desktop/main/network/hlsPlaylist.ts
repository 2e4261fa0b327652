import { parseHttpUrl } from '@qelvo/common';

// Rewriting a playlist blocks the main process, so the playlist's size is limited. A playlist of a whole day
// in segments of four seconds stays within these limits.
export const maximumPlaylistBytes = 8 * 1024 ** 2;
const maximumPlaylistLines = 70_000;
/**
 * Limits the length of all rewritten URLs together. One line can contain any number of URLs, and the
 * playlist's own URL is added to each of them.
 */
const maximumAddressesLength = 16 * 1024 ** 2;

export class PlaylistTooLargeError extends Error {
  override readonly name = 'PlaylistTooLargeError';
}

/** Returns the proxy's URL for `rawUrl`. Anything but an absolute http(s) URL comes back unchanged. */
export function buildDesktopProxyUrl(proxyBaseUrl: string, rawUrl: string, referrerUrl?: string | null) {
  if (!parseHttpUrl(rawUrl)) return rawUrl;
  const url = new URL(proxyBaseUrl);
  url.searchParams.set('url', rawUrl);
  if (referrerUrl && parseHttpUrl(referrerUrl)) url.searchParams.set('ref', referrerUrl);
  return url.href;
}

/** Rewrites the URLs of entries, keys and renditions, so that the player fetches them through the proxy. */
export function rewriteHlsPlaylistForDesktopProxy(
  playlistText: string,
  sourceUrl: string,
  proxyBaseUrl: string,
) {
  const lines = playlistText.split(/\r?\n/, maximumPlaylistLines + 1);
  if (lines.length > maximumPlaylistLines) throw new PlaylistTooLargeError();
  let addressesLength = 0;
  const rewriteAddress = (value: string) => {
    const text = value.trim();
    const address = URL.canParse(text, sourceUrl)
      ? buildDesktopProxyUrl(proxyBaseUrl, new URL(text, sourceUrl).href, sourceUrl)
      : text;
    addressesLength += address.length;
    if (addressesLength > maximumAddressesLength) throw new PlaylistTooLargeError();
    return address;
  };
  return lines
    .map((line) => {
      if (!line.trim()) return line;
      if (!line.startsWith('#')) return rewriteAddress(line);
      return line.replace(/URI="([^"]+)"/g, (_match, value: string) => `URI="${rewriteAddress(value)}"`);
    })
    .join('\n');
}

/**
 * Returns true for an HLS playlist and false for a provider's list of channels, which has the same content
 * types. Every HLS playlist has one of the two tags below. A list of channels may have other tags that begin
 * with "#EXT-X-", such as "#EXT-X-SESSION-DATA".
 */
export const isHlsPlaylistText = (text: string) => /^#EXT-X-(?:TARGETDURATION|STREAM-INF):/m.test(text);

export const mayBeHlsPlaylist = (contentType: string, finalUrl: string) =>
  /mpegurl/i.test(contentType) || /\.m3u8?(?:\?|$)/i.test(finalUrl);
