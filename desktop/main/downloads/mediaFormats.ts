import { extname } from 'node:path';
import { parseHttpUrl } from '@qelvo/common';

const knownMediaExtensions = new Set('.mp4 .mkv .ts .avi .mov .m4v .webm .mpeg .mpg .flv .wmv'.split(' '));

const extensionByContentType: Readonly<Record<string, string>> = {
  'video/mp4': '.mp4',
  'video/x-matroska': '.mkv',
  'video/mp2t': '.ts',
  'video/quicktime': '.mov',
  'video/x-msvideo': '.avi',
  'video/webm': '.webm',
  'video/mpeg': '.mpeg',
  'video/x-flv': '.flv',
  'video/x-ms-wmv': '.wmv',
};

function extensionFromAddress(address: string) {
  const extension = extname(parseHttpUrl(address)?.pathname ?? '').toLowerCase();
  return knownMediaExtensions.has(extension) ? extension : null;
}

export function resolveDownloadFileExtension(sourceUrl: string, finalUrl: string, contentType: string) {
  const type = contentType.toLowerCase().split(';')[0]?.trim() ?? '';
  const fromType = Object.hasOwn(extensionByContentType, type) ? extensionByContentType[type] : null;
  return extensionFromAddress(finalUrl) ?? extensionFromAddress(sourceUrl) ?? fromType ?? '.video';
}

/**
 * Returns true for an invalid URL, and for an HLS or DASH playlist. Such a playlist only lists the parts of a
 * film, so the saved file couldn't be played.
 */
export function isUnsupportedDownloadSource(address: string) {
  const url = parseHttpUrl(address);
  return !url || /\.(?:m3u8?|mpd)(?:$|[?#])/i.test(url.pathname + url.search + url.hash);
}

export const isUnsupportedDownloadResponse = (finalUrl: string, contentType: string) =>
  isUnsupportedDownloadSource(finalUrl) || /mpegurl|dash\+xml/i.test(contentType);

/**
 * Returns true for the content type of a text or a web page. Some providers send an error message with status
 * 200, as if it were the film.
 */
export const isObviouslyNonMediaResponse = (contentType: string) =>
  /text\/html|application\/json|application\/xml|text\/plain/i.test(contentType);

export function isUnsupportedDownloadPayload(chunk: Uint8Array) {
  const text = new TextDecoder().decode(chunk.subarray(0, 1024)).trimStart();
  return text.startsWith('#EXTM3U') || /^(?:<\?xml[^>]*>\s*)?<MPD[\s>]/i.test(text);
}

export interface ContentRange {
  /** Null if the file doesn't have the range that was asked for. */
  readonly start: number | null;
  readonly total: number | null;
}

export function parseContentRange(header: string): ContentRange | null {
  const [, start, total] = /^bytes\s+(?:(\d+)-\d+|\*)\/(\d+|\*)$/i.exec(header.trim()) ?? [];
  if (!total) return null;
  return { start: start ? Number(start) : null, total: total === '*' ? null : Number(total) };
}

interface WriteModeInput {
  readonly statusCode: number;
  readonly requestedOffset: number;
  readonly contentRangeStart: number | null;
}

/** Tells whether the server's answer continues the partial file, replaces it, or can't be used. */
export function resolveDesktopDownloadWriteMode(input: WriteModeInput): 'append' | 'restart' | 'reject' {
  const { statusCode, requestedOffset, contentRangeStart } = input;
  if (requestedOffset === 0) return statusCode === 206 && contentRangeStart ? 'reject' : 'restart';
  if (statusCode === 200) return 'restart';
  if (statusCode !== 206 || contentRangeStart === null) return 'reject';
  if (contentRangeStart === requestedOffset) return 'append';
  return contentRangeStart === 0 ? 'restart' : 'reject';
}
