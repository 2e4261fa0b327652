export type { LocaleCatalog, MessageKey } from './catalogues/loadCatalogs';
export { fillText } from './fillText';
export {
  detectBrowserLocale,
  type Locale,
  normalizeLocale,
  resolveAppLocale,
  supportedLocales,
} from './locales';
export { maker } from './maker';
export {
  createTranslator,
  createTranslatorAsync,
  preloadLocaleCatalog,
  resolveTranslator,
  type Translator,
} from './translator';
