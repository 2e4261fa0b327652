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

export const trimTrailingSlash = (value: string) => value.replace(/\/+$/, '');

/**
 * True if an Xtream server has refused the login. It then still answers with status 200, but with "auth" 0.
 */
export const isRefusedLogin = (answer: unknown): boolean => {
  const { auth } = asRecord(asRecord(answer).user_info);
  return auth !== undefined && auth !== null && resolveBooleanishInt(auth) === 0;
};
