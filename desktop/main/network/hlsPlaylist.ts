import { parseHttpUrl } from '@qelvo/common';

/** The proxy's address for a target; what isn't an absolute http(s) address comes back unchanged. */
export function buildDesktopProxyUrl(proxyBaseUrl: string, rawUrl: string, referrerUrl?: string | null) {
  if (!parseHttpUrl(rawUrl)) return rawUrl;
  const url = new URL(proxyBaseUrl);
  url.searchParams.set('url', rawUrl);
  if (referrerUrl && parseHttpUrl(referrerUrl)) url.searchParams.set('ref', referrerUrl);
  return url.href;
}

/** Makes every entry, key and rendition of an HLS playlist come back through the proxy. */
export function rewriteHlsPlaylistForDesktopProxy(
  playlistText: string,
  sourceUrl: string,
  proxyBaseUrl: string,
) {
  const rewriteAddress = (value: string) => {
    const text = value.trim();
    try {
      return buildDesktopProxyUrl(proxyBaseUrl, new URL(text, sourceUrl).href, sourceUrl);
    } catch {
      return text;
    }
  };
  return playlistText
    .split(/\r?\n/)
    .map((line) => {
      if (!line.trim()) return line;
      if (!line.startsWith('#')) return rewriteAddress(line);
      return line.replace(/URI="([^"]+)"/g, (_match, value: string) => `URI="${rewriteAddress(value)}"`);
    })
    .join('\n');
}

/** Tells an HLS playlist from a catalogue of channels, which comes with the same types and endings. */
export const isHlsPlaylistText = (text: string) => /^#EXT-X-/m.test(text);

export const mayBeHlsPlaylist = (contentType: string, finalUrl: string) =>
  /mpegurl/i.test(contentType) || /\.m3u8?(?:\?|$)/i.test(finalUrl);
