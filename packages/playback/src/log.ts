import { replaceAddresses } from '@qelvo/common';

/**
 * Shortens a URL to its scheme, host and file extension. The path is left out, because it often contains the
 * account's user name and password.
 */
export function describePlaybackResourceUrl(address: string) {
  const url = URL.parse(address);
  if (!url) return 'invalid-or-relative-resource';
  const [extension = ''] = /\.[a-z0-9]{1,8}$/i.exec(url.pathname) ?? [];
  return `${url.protocol}//${url.hostname}/…${extension.toLowerCase()}`;
}

export function sanitizePlaybackLogValue(value: unknown): unknown {
  if (typeof value === 'string') {
    if (/^https?:\/\//i.test(value)) return describePlaybackResourceUrl(value);
    return replaceAddresses(value, describePlaybackResourceUrl);
  }
  if (Array.isArray(value)) return value.map(sanitizePlaybackLogValue);
  if (typeof value !== 'object' || value === null) return value;
  return Object.fromEntries(
    Object.entries(value).map(([key, part]) => [key, sanitizePlaybackLogValue(part)]),
  );
}

export function logPlaybackDebug(message: string, details: Readonly<Record<string, unknown>>) {
  console.warn(`[playback] ${message}`, sanitizePlaybackLogValue(details));
}

export const describeFailure = (error: unknown) =>
  (error instanceof Error ? error.message : String(error ?? '')) || 'unknown';
