import { parseHttpUrl, warn } from '@qelvo/common';
import { shell } from 'electron';

/** Returns the parsed URL if it may be opened outside Qelvo: a web page or an email address. */
export function parseAllowedDesktopExternalUrl(rawUrl: string): URL | null {
  return parseHttpUrl(rawUrl) ?? parseMailUrl(rawUrl);
}

function parseMailUrl(rawUrl: string) {
  try {
    const url = new URL(rawUrl);
    if (url.protocol !== 'mailto:' || !url.pathname || url.hash) return null;
    // A line break in the URL could add headers to the email.
    return /[\r\n]/.test(decodeURIComponent(url.href)) ? null : url;
  } catch {
    return null;
  }
}

export function openExternalUrl(rawUrl: string) {
  const url = parseAllowedDesktopExternalUrl(rawUrl);
  if (!url) return false;
  void openInSystem(url);
  return true;
}

export async function openExternalUrlWithResult(rawUrl: string) {
  const url = parseAllowedDesktopExternalUrl(rawUrl);
  return url !== null && openInSystem(url);
}

async function openInSystem(url: URL) {
  try {
    await shell.openExternal(url.href);
    return true;
  } catch (error) {
    warn('[desktop] external address could not be opened', error, { protocol: url.protocol });
    return false;
  }
}
