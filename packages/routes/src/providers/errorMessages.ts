import { isRecord } from '@qelvo/common';
import type { MessageKey, Translator } from '@qelvo/i18n';
import { fillText, type Locale } from '@qelvo/i18n';
import type { ProviderDraftMode } from './draft';
import { formatDateForLocale } from './providerTexts';

interface ErrorContext {
  readonly mode: ProviderDraftMode;
  readonly locale: Locale;
  readonly t: Translator;
}

const messageKeys: Readonly<Record<string, MessageKey>> = {
  invalid_url: 'provider.form.invalidUrl',
  network: 'tv.provider.form.error.network',
  bad_response: 'tv.provider.form.error.badResponse',
  unreadable_data: 'tv.provider.form.error.unreadableData',
  not_m3u_playlist: 'tv.provider.form.error.notM3uPlaylist',
  too_large: 'tv.provider.form.error.tooLarge',
  empty_playlist: 'desktop.m3u.error.noSupportedStreams',
};
const messageKeysByMode: Readonly<Record<ProviderDraftMode, Readonly<Record<string, MessageKey>>>> = {
  url: {},
  xtream: { invalid_url: 'provider.form.invalidServerUrl' },
  file: {
    network: 'desktop.m3u.error.fileUnavailable',
    bad_response: 'desktop.m3u.error.fileUnavailable',
    unreadable_data: 'desktop.m3u.error.invalidPlaylist',
  },
};

/** What the loopback proxy answers when it couldn't reach a server. */
const unreachableStatus = 502;

const readField = (value: unknown, field: string): unknown => (isRecord(value) ? value[field] : undefined);

export function resolveErrorCode(error: unknown): string {
  const code = readField(error, 'code');
  return typeof code === 'string' ? code : '';
}

/** A panel says so in its answer; other servers answer with status 401. */
export function isLoginRefused(error: unknown) {
  const details = readField(error, 'details');
  return readField(details, 'isLoginRefused') === true || readField(details, 'status') === 401;
}

/** What to tell when a provider could not be added, activated or updated. */
export function getProviderAuthErrorMessage(error: unknown, { mode, locale, t }: ErrorContext) {
  if (isLoginRefused(error)) return t('tv.provider.form.error.loginRefused');
  const details = readField(error, 'details');
  const code = readField(details, 'status') === unreachableStatus ? 'network' : resolveErrorCode(error);
  if (code === 'expired') {
    const date = formatDateForLocale(readField(details, 'expirationDate'), locale, t);
    return fillText(t('provider.expired.on %@'), [date]);
  }
  return t(messageKeysByMode[mode][code] ?? messageKeys[code] ?? 'tv.provider.form.error.generic');
}
