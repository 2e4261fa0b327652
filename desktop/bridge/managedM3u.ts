/**
 * The app keeps a copy of each M3U file that the user imports, and gives this copy an invented URL. The
 * functions below recognise such a URL.
 */

export const desktopManagedM3uHostname = 'managed-m3u.qelvo.invalid';
export const desktopM3uSourceIdPattern =
  /^[0-9a-f]{8}-[0-9a-f]{4}-[1-5][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i;

export const isValidDesktopM3uSourceId = (value: unknown): value is string =>
  typeof value === 'string' && desktopM3uSourceIdPattern.test(value);

export const isSupportedDesktopM3uFileName = (value: string) => /\.m3u8?$/i.test(value.trim());

export interface ManagedM3uAddress {
  /** The file's id, in lower case. */
  readonly sourceId: string;
  readonly displayName: string;
}

/**
 * Returns the id and the name of the imported file that `rawUrl` stands for. Returns null for every other
 * URL.
 */
export function parseDesktopManagedM3uSourceUrl(rawUrl: string): ManagedM3uAddress | null {
  const url = parseUrl(rawUrl);
  if (url?.protocol !== 'https:' || url.host !== desktopManagedM3uHostname) return null;
  if (url.username || url.password || url.search || url.hash) return null;
  const [sourceId, encodedName, ...rest] = url.pathname.split('/').filter(Boolean);
  if (!isValidDesktopM3uSourceId(sourceId) || !encodedName || rest.length > 0) return null;
  const displayName = decodeName(encodedName);
  if (!displayName || /[/\\]/.test(displayName) || !isSupportedDesktopM3uFileName(displayName)) return null;
  return { sourceId: sourceId.toLowerCase(), displayName };
}

export const isDesktopManagedM3uProviderUrl = (rawUrl: string) =>
  parseDesktopManagedM3uSourceUrl(rawUrl) !== null;

function parseUrl(rawUrl: string) {
  try {
    return new URL(rawUrl);
  } catch {
    return null;
  }
}

function decodeName(text: string) {
  try {
    return decodeURIComponent(text);
  } catch {
    return null;
  }
}
