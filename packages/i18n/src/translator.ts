import { warn } from '@qelvo/common';
import { createCatalogs } from './catalogues/loadCatalogs';
import type { MessageKey } from './catalogues/localeCatalog';
import { type Locale, normalizeLocale, resolveAppLocale } from './locales';

/** Returns the text of a message. Placeholders in it, such as "{name}", are filled by `fillText`. */
export type Translator = (key: MessageKey) => string;

const appCatalogs = createCatalogs();

export const preloadLocaleCatalog = appCatalogs.preload;
export const getLoadedLocaleCatalogs = appCatalogs.getLoaded;

export const createTranslator =
  (locale: Locale): Translator =>
  (key) =>
    appCatalogs.text(locale, key);

/** Loads the texts of a language and returns its translator. Rejects when the texts can't be loaded. */
export async function createTranslatorAsync(tag?: string | null): Promise<Translator> {
  const locale = normalizeLocale(tag);
  await preloadLocaleCatalog(locale);
  return createTranslator(locale);
}

/**
 * Like `createTranslatorAsync`, but never rejects: if the texts can't be loaded, the translator is English.
 */
export async function resolveTranslator(locale: Locale = resolveAppLocale()): Promise<Translator> {
  try {
    return await createTranslatorAsync(locale);
  } catch (error) {
    warn('[i18n] language not loaded', error);
    return createTranslator('en');
  }
}
