import { createCatalogs } from './catalogs';
import { detectBrowserLocale, type Locale } from './locales';

/** Looks up a message; placeholders are filled by `fillText`. */
export type Translator = (key: string) => string;

const appCatalogs = createCatalogs();

export const preloadLocaleCatalog = appCatalogs.preload;

export const createTranslator =
  (locale: Locale): Translator =>
  (key) =>
    appCatalogs.text(locale, key);

/** A translator for code outside the screens. Never rejects: without its language it speaks English. */
export async function resolveTranslator(locale: Locale = detectBrowserLocale()): Promise<Translator> {
  try {
    await preloadLocaleCatalog(locale);
  } catch {
    return createTranslator('en');
  }
  return createTranslator(locale);
}
