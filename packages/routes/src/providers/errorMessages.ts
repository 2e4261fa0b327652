/*
 * Turns an error into a translated sentence, looking first for a text that fits the form's mode,
 * then for one that fits the cause, and last for a generic one.
 */
import type { MessageKey, Translator } from '@qelvo/i18n';
import { fillText, type Locale } from '@qelvo/i18n';
import { readErrorDetail, resolveErrorCode, resolveFailureCauseKey } from '@qelvo/shell';
import type { ProviderDraftMode } from './draft';
import { formatDateForLocale } from './providerTexts';

interface ErrorContext {
  readonly mode: ProviderDraftMode;
  readonly locale: Locale;
  readonly t: Translator;
}

/**
 * A code that is missing here falls through to the general cause. `network` names the file in mode
 * "file", for example, but not in mode "xtream".
 */
const messageKeysByMode: Readonly<Record<ProviderDraftMode, Readonly<Record<string, MessageKey>>>> = {
  url: {},
  xtream: { invalid_url: 'provider.form.invalidServerUrl' },
  file: {
    network: 'desktop.m3u.error.fileUnavailable',
    bad_response: 'desktop.m3u.error.fileUnavailable',
    unreadable_data: 'desktop.m3u.error.invalidPlaylist',
  },
};

/** Returns the message for a provider that could not be added, activated or updated. */
export function getProviderAuthErrorMessage(error: unknown, { mode, locale, t }: ErrorContext) {
  const code = resolveErrorCode(error);
  // Handled before the tables because its text needs a date. An unreadable one, such as "soon",
  // shows as "Unknown".
  if (code === 'expired') {
    const date = formatDateForLocale(readErrorDetail(error, 'expirationDate'), locale, t);
    return fillText(t('provider.expired.on %@'), [date]);
  }
  return t(
    messageKeysByMode[mode][code] ?? resolveFailureCauseKey(error) ?? 'tv.provider.form.error.generic',
  );
}
