import { warn } from '@qelvo/common';
import { createCatalogs } from './catalogues/loadCatalogs';
import type { MessageKey } from './catalogues/localeCatalog';
import { detectBrowserLocale, type Locale, normalizeLocale } from './locales';

/** Looks up a message; placeholders are filled by `fillText`. */
export type Translator = (key: MessageKey) => string;

const appCatalogs = createCatalogs();

export const preloadLocaleCatalog = appCatalogs.preload;
export const getLoadedLocaleCatalogs = appCatalogs.getLoaded;

export const createTranslator =
  (locale: Locale): Translator =>
  (key) =>
    appCatalogs.text(locale, key);

/** A translator whose texts are already loaded. Rejects when the texts can't be loaded. */
export async function createTranslatorAsync(tag?: string | null): Promise<Translator> {
  const locale = normalizeLocale(tag);
  await preloadLocaleCatalog(locale);
  return createTranslator(locale);
}

/** A translator for code outside the screens. Never rejects: if the texts don't load, it uses English. */
export async function resolveTranslator(locale: Locale = detectBrowserLocale()): Promise<Translator> {
  try {
    return await createTranslatorAsync(locale);
  } catch (error) {
    warn('[i18n] language not loaded', error);
    return createTranslator('en');
  }
}
