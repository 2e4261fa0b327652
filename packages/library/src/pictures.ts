function isBesidePage(address: string, pageUrl: string) {
  const url = URL.canParse(address, pageUrl) ? new URL(address, pageUrl) : null;
  // An encoded slash could lead out of the folder once the file system reads it.
  if (!url || /%2f|%5c/i.test(url.pathname) || !URL.canParse('.', pageUrl)) return false;
  return url.href.startsWith(new URL('.', pageUrl).href);
}

/**
 * The address if it may become a picture, else null. Every image and style asks here first: the page is a
 * file, so a provider's "file:///…" or "//host/share/…" would be read from the disk or from a network share,
 * and Windows hands a share the user's login hash.
 *
 * The address comes back as it is: in a style, put it in quotes with `JSON.stringify`.
 */
export function resolvePictureUrl(value: string | null | undefined): string | null {
  const address = value?.trim();
  if (!address) return null;
  if (/^(https?:\/\/|data:image\/|blob:)/i.test(address)) return address;
  return typeof location !== 'undefined' && isBesidePage(address, location.href) ? address : null;
}
