import type { Locale, Translator } from '@qelvo/i18n';
import type { Provider } from '@qelvo/library';
import { parseLocalFile } from './localFiles';

const passwordInQuery = /(?<=[?&]password=)[^&#]+/gi;
const passwordBeforeHost = /(?<=^\w+:\/\/[^/?#:]*:)[^/?#]+(?=@)/;

/** Returns the URL that is shown for a provider, with any password in it masked. */
export const getProviderEndpoint = ({ isXtream, xtreamUrl, url }: Provider) =>
  (isXtream ? xtreamUrl : url)
    .replace(passwordInQuery, maskProviderSecret)
    .replace(passwordBeforeHost, maskProviderSecret);

export const getProviderName = ({ name }: Provider, t: Translator) =>
  name || t('provider.detail.name.unnamed');

/** Returns as many dots as `value` has characters, but never fewer than three. */
export const maskProviderSecret = (value: string) => '•'.repeat(Math.max(value.length, 3));

/** Returns the day in the format of the person's language, or a text that says it is unknown. */
export function formatDateForLocale(value: unknown, locale: Locale, t: Translator) {
  const date = new Date(typeof value === 'string' ? value : Number.NaN);
  return Number.isNaN(date.getTime()) ? t('provider.expiration.unknown') : date.toLocaleDateString(locale);
}

/** Returns the labels and values of a provider's details. */
export function listProviderDetails(provider: Provider, locale: Locale, t: Translator) {
  const { isXtream, login, password, expirationDate } = provider;
  const file = parseLocalFile(provider.url);
  const address = file
    ? { label: t('desktop.m3u.field.file'), value: file.displayName }
    : {
        label: t(isXtream ? 'provider.detail.serverurl' : 'provider.detail.playlisturl'),
        value: getProviderEndpoint(provider),
      };
  const account = [
    { label: t('provider.field.username'), value: login },
    { label: t('provider.detail.password'), value: maskProviderSecret(password) },
  ];
  return [
    { label: t('provider.detail.name'), value: getProviderName(provider, t) },
    address,
    { label: t('provider.expiration'), value: formatDateForLocale(expirationDate, locale, t) },
    ...(isXtream ? account : []),
  ];
}

/**
 * Inserts the provider's name after the opening quotation mark of the translated text. In some languages,
 * this text also contains the words that follow the name.
 */
export function buildDeleteQuestion({ name }: Provider, t: Translator) {
  const beginning = t('provider.delete.message.prefix');
  const quotedName = `${name || t('provider.delete.message.unnamed')}”`;
  const mark = beginning.search(/[“„«]./);
  if (mark < 0) return `${beginning}${quotedName}.`;
  return `${beginning.slice(0, mark + 1)}${quotedName}${beginning.slice(mark + 1)}?`;
}
