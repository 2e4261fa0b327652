import { parseHttpUrl } from '@qelvo/common';

/** Set when the application is built. Nothing here changes while it runs. */
export interface AppConfig {
  /** The URL of the maker's web service, for sign-in, phone forms and trailers. Empty when there is none. */
  readonly apiBaseUrl: string;
  readonly appVersion: string;
}

const readSetting = (value: unknown, fallback: string) =>
  typeof value === 'string' && value !== '' ? value : fallback;

export const readTvAppConfig = (): AppConfig => ({
  apiBaseUrl: readSetting(import.meta.env.VITE_QELVO_API_BASE_URL, ''),
  appVersion: readSetting(import.meta.env.VITE_QELVO_APP_VERSION, '0.1.0'),
});

/** In a plain page of the development server, requests to the web service go through that server. */
export function shouldUseDevProxy(base: string) {
  if (!import.meta.env.DEV || typeof window === 'undefined' || window.qelvoDesktop) return false;
  const url = parseHttpUrl(base);
  return url !== null && url.origin !== window.location.origin;
}

/** The base that request paths are appended to. */
export const resolveApiBase = (base: string) => {
  const trimmed = base.replace(/\/+$/, '');
  return shouldUseDevProxy(trimmed) ? '' : trimmed;
};
