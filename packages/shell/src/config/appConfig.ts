import { parseHttpUrl } from '@qelvo/common';

/** Settings that are fixed when the application is built. */
export interface AppConfig {
  /**
   * The URL of Qelvo's web service, or an empty text if there is none. The service is needed for trailers,
   * for the Google Drive sign-in and for adding a provider with a phone.
   */
  readonly apiBaseUrl: string;
  readonly appVersion: string;
}

const readSetting = (value: unknown, fallback: string) =>
  typeof value === 'string' && value !== '' ? value : fallback;

export const readTvAppConfig = (): AppConfig => ({
  apiBaseUrl: readSetting(import.meta.env.VITE_QELVO_API_BASE_URL, ''),
  appVersion: readSetting(import.meta.env.VITE_QELVO_APP_VERSION, '0.1.0'),
});

/**
 * Returns true if requests to `base` must go through the development server. That is so when a developer
 * opens the interface in a browser and not in the app.
 */
export function shouldUseDevProxy(base: string) {
  if (!import.meta.env.DEV || typeof window === 'undefined' || window.qelvoDesktop) return false;
  const url = parseHttpUrl(base);
  return url !== null && url.origin !== window.location.origin;
}

/** Returns the start of the web service's URLs. It is empty when `shouldUseDevProxy` returns true. */
export const resolveApiBase = (base: string) => {
  const trimmed = base.replace(/\/+$/, '');
  return shouldUseDevProxy(trimmed) ? '' : trimmed;
};
