import { resolvePanelBase } from '@qelvo/catalog';
import type { ContentType, Provider } from '@qelvo/library';
import { resolveBackupInt, resolveText } from '../document/values';

/** Removes all backslashes, because older backups have one before every slash. */
export const normalizeImportedUrl = (value: unknown): string =>
  resolveText(value).replaceAll('\\', '').trim();

/**
 * Adds the file extension that older backups lack in the stream URLs of Xtream servers. Don't pass other
 * URLs, because those can really end in a number.
 */
export function completePanelUrl(url: string, type: ContentType, format: string): string {
  if (url.endsWith('.')) return url + format;
  const endsInStreamNumber = /^[^?#]*[^/?#]\/\d+$/.test(url);
  return type === 'live' && endsInStreamNumber ? `${url}.ts` : url;
}

function isBelowBase(url: string, { xtreamUrl }: Provider): boolean {
  const base = resolvePanelBase(xtreamUrl).toLowerCase();
  // "http://host:8080" begins with "http://host:80", but is another server.
  return base !== '' && url.startsWith(base) && /^([/?#]|$)/.test(url.slice(base.length));
}

/**
 * The ways in which a URL can contain a user name or password. The last one encodes only characters that
 * would break a stream's URL.
 */
const encodings: readonly ((text: string) => string)[] = [
  (text) => text,
  encodeURIComponent,
  (text) => text.replace(/[/\\?#%]/g, encodeURIComponent),
];

function carriesCredentials(url: string, { login, password }: Provider): boolean {
  if (login === '' || password === '') return false;
  return encodings.some((encode) => {
    const [name, secret] = [login, password].map((text) => encode(text).toLowerCase());
    return url.includes(`/${name}/${secret}/`) || url.includes(`username=${name}&password=${secret}&`);
  });
}

/**
 * Returns how well a URL fits a provider. The user name and password count more than the server, because two
 * accounts can be on the same server.
 */
const rateMatch = (url: string, provider: Provider) =>
  (carriesCredentials(url, provider) ? 2 : 0) + (isBelowBase(url, provider) ? 1 : 0);

/**
 * Returns the provider with the highest score, or the first of them if several have it. Undefined when no
 * score is above 0.
 */
export function findBestProvider(providers: readonly Provider[], rate: (provider: Provider) => number) {
  const scores = providers.map(rate);
  const best = scores.reduce((highest, score) => Math.max(highest, score), 0);
  return best > 0 ? providers[scores.indexOf(best)] : undefined;
}

export function findProviderByUrl(address: string, providers: readonly Provider[]): Provider | undefined {
  const url = normalizeImportedUrl(address).toLowerCase();
  return findBestProvider(providers, (provider) => rateMatch(url, provider));
}

/** Returns the provider whose server, user name and password are all in the URL. */
export function findAccountByUrl(address: string, providers: readonly Provider[]): Provider | undefined {
  const url = normalizeImportedUrl(address).toLowerCase();
  return providers.find((provider) => isBelowBase(url, provider) && carriesCredentials(url, provider));
}

/**
 * True if `description` is the URL that lists the episodes of a series. Backups store this URL as the
 * description of each series from an Xtream server.
 */
export const isSeriesInfoDescription = (description: string): boolean =>
  ['player_api.php', 'series_id=', 'action=get_series_info'].every((part) =>
    description.toLowerCase().includes(part),
  );

export function parseSeriesInfoXtreamIdFromDescription(description: string): number | null {
  const address = normalizeImportedUrl(description);
  const query = isSeriesInfoDescription(address) ? URL.parse(address)?.searchParams : undefined;
  const action = query?.get('action')?.toLowerCase() || 'get_series_info';
  const seriesId = resolveBackupInt(query?.get('series_id'));
  return action === 'get_series_info' && seriesId > 0 ? seriesId : null;
}
