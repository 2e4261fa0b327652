import { isRecord } from '@qelvo/common';
import type { MessageKey } from '@qelvo/i18n';

const messageKeysByCode: Readonly<Record<string, MessageKey>> = {
  invalid_url: 'provider.form.invalidUrl',
  network: 'tv.provider.form.error.network',
  bad_response: 'tv.provider.form.error.badResponse',
  unreadable_data: 'tv.provider.form.error.unreadableData',
  not_m3u_playlist: 'tv.provider.form.error.notM3uPlaylist',
  too_large: 'tv.provider.form.error.tooLarge',
  empty_playlist: 'desktop.m3u.error.noSupportedStreams',
};

/** The app's own proxy answers with this HTTP status when it couldn't reach a server. */
const unreachableStatus = 502;

const readField = (value: unknown, field: string): unknown => (isRecord(value) ? value[field] : undefined);

export const readErrorDetail = (error: unknown, field: string) =>
  readField(readField(error, 'details'), field);

export function resolveErrorCode(error: unknown): string {
  if (readErrorDetail(error, 'status') === unreachableStatus) return 'network';
  const code = readField(error, 'code');
  return typeof code === 'string' ? code : '';
}

/**
 * Returns true if the provider has refused the login. An Xtream server says so in its answer, other servers
 * send status 401.
 */
export const isLoginRefused = (error: unknown) =>
  readErrorDetail(error, 'isLoginRefused') === true || readErrorDetail(error, 'status') === 401;

/**
 * Returns the message for a failure that the provider or a full disk has caused. Returns undefined for other
 * failures, for which the caller has its own message.
 */
export function resolveFailureCauseKey(error: unknown): MessageKey | undefined {
  if (isLoginRefused(error)) return 'tv.provider.form.error.loginRefused';
  if (readField(error, 'name') === 'QuotaExceededError') return 'desktop.download.error.disk-full';
  return messageKeysByCode[resolveErrorCode(error)];
}
