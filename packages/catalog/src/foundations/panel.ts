import { asRecord, resolveBooleanishInt } from './values';

/** Returns the URL of a panel's JSON interface. `panel` may end in slashes or a query, which are dropped. */
export const buildPlayerApiUrl = (panel: URL, query: Readonly<Record<string, string>>): string => {
  const url = new URL(panel);
  url.pathname = `${trimTrailingSlash(url.pathname)}/player_api.php`;
  url.search = new URLSearchParams(query).toString();
  url.hash = '';
  return url.href;
};

export const trimTrailingSlash = (value: string) => value.replace(/\/+$/, '');

/** True if the panel has refused the login. It then answers every request with status 200 and "auth" 0. */
export const isRefusedLogin = (answer: unknown): boolean => {
  const { auth } = asRecord(asRecord(answer).user_info);
  return auth !== undefined && auth !== null && resolveBooleanishInt(auth) === 0;
};
