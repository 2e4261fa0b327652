import { parseHttpUrl } from '@qelvo/common';
import { shell } from 'electron';

/** The parsed address when it may be opened outside the application: web pages and plain mail addresses. */
export function parseAllowedDesktopExternalUrl(rawUrl: string): URL | null {
  return parseHttpUrl(rawUrl) ?? parseMailUrl(rawUrl);
}

function parseMailUrl(rawUrl: string) {
  try {
    const url = new URL(rawUrl);
    if (url.protocol !== 'mailto:' || !url.pathname || url.hash) return null;
    // A line break would let the address add headers of its own to the mail.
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
  } catch {
    console.warn('[desktop] external address could not be opened', { protocol: url.protocol });
    return false;
  }
}
