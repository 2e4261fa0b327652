import { asRecord, resolveBooleanishInt } from './values';

/**
 * Returns the URL of the JSON API of an Xtream server. Drops the slashes and the query at the end of `panel`,
 * the server's own URL.
 */
export const buildPlayerApiUrl = (panel: URL, query: Readonly<Record<string, string>>): string => {
  const url = new URL(panel);
  url.pathname = `${trimTrailingSlash(url.pathname)}/player_api.php`;
  url.search = new URLSearchParams(query).toString();
  url.hash = '';
  return url.href;
};

/**
 * Returns the URL of an Xtream server in a form to which paths can be added. People copy it from the browser,
 * where it may end in "/#" or in a query.
 */
export const resolvePanelBase = (xtreamUrl: string) =>
  trimTrailingSlash(xtreamUrl.trim().replace(/[?#].*$/, ''));

export const trimTrailingSlash = (value: string) => value.replace(/\/+$/, '');

/**
 * True if an Xtream server has refused the login. The server then still answers with HTTP status 200, but with
 * "auth" 0. For an account that was banned or disabled, "auth" is 1, and only the field "status" tells.
 */
export const isRefusedLogin = (answer: unknown): boolean => {
  const { auth, status } = asRecord(asRecord(answer).user_info);
  const isBarred = /^(?:banned|disabled)$/i.test(String(status));
  return isBarred || (auth !== undefined && auth !== null && resolveBooleanishInt(auth) === 0);
};
