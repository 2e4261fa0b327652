import { asRecord, resolveBooleanishInt } from './values';

/** The pages of an Xtream server. People paste links to them where the server's own URL is asked for. */
const panelPage = /\/(?:get|player_api|xmltv)\.php$/i;

/**
 * Returns the URL of an Xtream server in a form to which paths can be added. People copy it from the browser,
 * where it may end in "/#" or in a query, or from a link to the server's M3U list.
 */
export const resolvePanelBase = (xtreamUrl: string) =>
  trimTrailingSlash(
    xtreamUrl
      .trim()
      .replace(/[?#].*$/, '')
      .replace(panelPage, ''),
  );

/** Returns the URL of the JSON API of the Xtream server with the URL `panel`. */
export const buildPlayerApiUrl = (panel: URL, query: Readonly<Record<string, string>>): string =>
  `${resolvePanelBase(panel.href)}/player_api.php?${new URLSearchParams(query)}`;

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
