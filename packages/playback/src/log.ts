// An address ends only at a blank, since a password may hold quotes and brackets. Those at its very end are the text's.
const addressInText = /\b[a-z][a-z0-9+.-]{0,30}:\/\/\S*[^\s)\]}'"]/gi;

/** Scheme, host and file extension: enough to follow a fallback. A panel's paths hold the account. */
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
