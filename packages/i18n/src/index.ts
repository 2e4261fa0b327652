export type { MessageKey } from './catalogues/localeCatalog';
export { fillText } from './fillText';
export {
  detectBrowserLocale,
  isRtlLocale,
  type Locale,
  normalizeLocale,
  resolveAppLocale,
  supportedLocales,
} from './locales';
export { maker } from './maker';
export {
  createTranslator,
  createTranslatorAsync,
  getLoadedLocaleCatalogs,
  preloadLocaleCatalog,
  resolveTranslator,
  type Translator,
} from './translator';
