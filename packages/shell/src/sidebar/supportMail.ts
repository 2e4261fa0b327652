import { maker } from '@qelvo/i18n';
import { appLibraryDatabase } from '@qelvo/library';
import { openExternalUrl } from './externalUrls';

export interface SupportMailInput {
  /** The operating system as Node names it, such as "win32". */
  readonly platform: string;
  readonly hasProvider: boolean;
  readonly activeProviderExpirationDate?: string | null;
}

export function resolveDesktopSupportPlatformName(platform: string) {
  if (platform === 'win32') return 'Windows';
  return platform === 'darwin' ? 'macOS' : 'Linux';
}

/**
 * Returns the expiry date in UTC, so that the customer and the support team see the same day. Returns "N/A"
 * if the date isn't known.
 */
export function formatDesktopSupportExpiration(value?: string | null) {
  const date = new Date(value?.trim() || Number.NaN);
  return Number.isNaN(date.getTime()) ? 'N/A' : date.toISOString().slice(0, 10);
}

export const buildDesktopSupportSubject = (input: SupportMailInput) =>
  [
    `Qelvo ${resolveDesktopSupportPlatformName(input.platform)} Support`,
    `Has provider: ${input.hasProvider ? 'Yes' : 'No'}`,
    `Active provider expiry: ${formatDesktopSupportExpiration(input.activeProviderExpirationDate)}`,
  ].join(' | ');

export const buildDesktopSupportMailto = (input: SupportMailInput) =>
  `mailto:${maker.supportEmail}?subject=${encodeURIComponent(buildDesktopSupportSubject(input))}`;

/**
 * Opens a new email to the support team. Its subject already names the operating system and the provider's
 * expiry date.
 */
export async function openDesktopSupportEmail() {
  const { providers } = appLibraryDatabase;
  // The support mail must open even when the library can't be read.
  const [count, active] = await Promise.all([providers.count(), providers.getActive()]).catch(
    () => [0, null] as const,
  );
  openExternalUrl(
    buildDesktopSupportMailto({
      platform: window.qelvoDesktop?.platform ?? 'linux',
      hasProvider: count > 0,
      activeProviderExpirationDate: active?.expirationDate,
    }),
  );
}
