// A URL ends only at white space, because a password in it can contain quotes and brackets. Quotes and
// brackets at the very end belong to the text around the URL.
const addressInText = /\b[a-z][a-z0-9+.-]{0,30}:\/\/\S*[^\s)\]}'"]/gi;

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
    return value.replace(addressInText, describePlaybackResourceUrl);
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
