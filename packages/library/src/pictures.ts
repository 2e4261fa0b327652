function isBesidePage(address: string, pageUrl: string) {
  const url = URL.canParse(address, pageUrl) ? new URL(address, pageUrl) : null;
  // The file system may read an encoded slash as a slash, and the path could then lead out of the page's
  // folder.
  if (!url || /%2f|%5c/i.test(url.pathname) || !URL.canParse('.', pageUrl)) return false;
  return url.href.startsWith(new URL('.', pageUrl).href);
}

/**
 * Returns the URL if it may be shown as a picture, else null. The app's page is a local file, so a provider's
 * "file:///…" or "//host/share/…" would otherwise be read from the disk or a network share.
 */
export function resolvePictureUrl(value: string | null | undefined): string | null {
  const address = value?.trim();
  if (!address) return null;
  if (/^(https?:\/\/|data:image\/|blob:)/i.test(address)) return address;
  return typeof location !== 'undefined' && isBesidePage(address, location.href) ? address : null;
}
