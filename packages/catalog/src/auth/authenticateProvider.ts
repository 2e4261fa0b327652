import type { Provider } from '@qelvo/library';
import { ProviderAuthError } from '../contracts';
import { parseAllowedFormats, resolveLossyInt } from '../foundations/values';
import type { ProviderAuthGateway } from './gateway';

export type ProviderMode = 'url' | 'xtream';

export interface AuthenticationOptions {
  readonly provider: Provider;
  /**
   * The mode that the person chose in the form. It is used only when the provider's own fields don't show the
   * mode.
   */
  readonly mode: ProviderMode;
  readonly gateway: ProviderAuthGateway;
  readonly timeoutMs?: number;
  readonly now?: Date;
}

const defaultTimeoutMs = 30_000;

/**
 * Checks the provider's account or M3U list at its server, and resolves to the provider as it should be
 * stored. Rejects when the check fails.
 */
export const authenticateProvider = async (options: AuthenticationOptions): Promise<Provider> => {
  const { provider, mode, gateway, timeoutMs = defaultTimeoutMs, now = new Date() } = options;

  if (getEffectiveProviderMode(provider, mode) === 'url') {
    await gateway.probePlaylistUrl(provider.url, timeoutMs);
    const allowedFormats = parseAllowedFormats(provider.allowedFormats);
    return { ...provider, isXtream: false, xtreamUrl: '', allowedFormats };
  }

  const login = await gateway.authenticateXtream(provider, timeoutMs);
  const expiration = resolveXtreamExpirationDate(login.expirationUnix, now);
  const expirationDate = expiration.date.toISOString();
  if (expiration.expired) {
    throw new ProviderAuthError('expired', `Provider expired on ${expirationDate}`, { expirationDate });
  }
  const allowedFormats = normalizeXtreamAllowedFormats(login.allowedOutputFormats);
  return { ...provider, isXtream: true, url: '', allowedFormats, expirationDate };
};

export const getEffectiveProviderMode = (provider: Provider, fallback: ProviderMode): ProviderMode => {
  const hasOnlyPanelAddress = provider.xtreamUrl.trim() !== '' && provider.url.trim() === '';
  const isPanel =
    provider.isXtream || hasOnlyPanelAddress || urlCarriesXtreamCredentials(provider.url.trim());
  return isPanel ? 'xtream' : fallback;
};

export const urlCarriesXtreamCredentials = (address: string): boolean => {
  const query = URL.parse(address)?.searchParams;
  return Boolean(query?.get('username') && query.get('password'));
};

/** An account without an expiry date gets one a year from now. */
export const resolveXtreamExpirationDate = (expirationUnix: unknown, now: Date) => {
  const seconds = resolveLossyInt(expirationUnix);
  const date = new Date(seconds * 1000);
  if (seconds > 0 && !Number.isNaN(date.getTime())) {
    return { date, unlimited: false, expired: date < now };
  }
  const nextYear = new Date(now);
  nextYear.setFullYear(now.getFullYear() + 1);
  return { date: nextYear, unlimited: true, expired: false };
};

/** Sorts the formats from Z to A, which puts "ts" before "rtmp" and "m3u8". */
export const normalizeXtreamAllowedFormats = (formats: readonly unknown[]): string[] =>
  parseAllowedFormats(formats).sort().reverse();
