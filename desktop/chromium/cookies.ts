import { currentBrowser } from './browser';

type Attributes = Record<string, string | undefined>;

const sameSiteValues = { strict: 'Strict', lax: 'Lax', none: 'None' } as const;

/**
 * Returns the browser's cookies for a URL as the text of a `Cookie` header. The text is empty if there are
 * none.
 */
export async function readCookies(url: string): Promise<string> {
  const answer = await currentBrowser()
    ?.page.send('Network.getCookies', { urls: [url] })
    .catch(() => null);
  return (answer?.cookies ?? []).map(({ name, value }) => `${name}=${value}`).join('; ');
}

/** Stores the cookies of a server's answer in the browser, so that the page's requests send them too. */
export async function storeCookies(url: string, lines: readonly string[]) {
  await Promise.all(lines.map((line) => storeCookie(url, line)));
}

async function storeCookie(url: string, line: string) {
  const [pair = '', ...rest] = line.split(';');
  const separator = pair.indexOf('=');
  if (separator < 1) return;
  const attributes: Attributes = Object.fromEntries(
    rest.map((part) => {
      const [name = '', ...value] = part.split('=');
      return [name.trim().toLowerCase(), value.join('=').trim()];
    }),
  );
  const sameSite = sameSiteValues[attributes.samesite?.toLowerCase() as keyof typeof sameSiteValues];
  const expires = expiry(attributes);
  await currentBrowser()
    ?.page.send('Network.setCookie', {
      url,
      name: pair.slice(0, separator).trim(),
      value: pair.slice(separator + 1).trim(),
      secure: 'secure' in attributes,
      httpOnly: 'httponly' in attributes,
      ...(attributes.domain && { domain: attributes.domain }),
      ...(attributes.path && { path: attributes.path }),
      ...(sameSite && { sameSite }),
      ...(expires !== null && { expires }),
    })
    // This command of Chromium fails for an invalid cookie. Browsers silently ignore such a cookie, so the
    // error is ignored too.
    .catch(() => {});
}

/**
 * Returns when the cookie expires, in seconds since 1970. Null means that it ends with the browser's session.
 */
function expiry(attributes: Attributes): number | null {
  if (attributes['max-age']) return Date.now() / 1000 + Number(attributes['max-age']);
  const date = Date.parse(attributes.expires ?? '');
  return Number.isNaN(date) ? null : date / 1000;
}
