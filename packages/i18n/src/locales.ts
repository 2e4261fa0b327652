/** The order matters: "zh" alone stands for the first Chinese locale, which is Simplified Chinese. */
export const supportedLocales = [
  'cs',
  'da',
  'de',
  'el',
  'en',
  'es',
  'fi',
  'fr',
  'hi',
  'hr',
  'it',
  'nb',
  'nl',
  'pl',
  'pt-PT',
  'sv',
  'tr',
  'zh-Hans',
  'zh-Hant',
] as const;
export type Locale = (typeof supportedLocales)[number];

const language = (tag: string) => tag.toLowerCase().split('-', 1)[0];

/** Matches the tags of Traditional Chinese. They name its script (Hant) or a region that uses it. */
const traditionalChinese = /^zh-(?:hant|tw|hk|mo)(?:-|$)/i;

/** Returns the supported locale that equals the tag, or else one of the same language, or else English. */
export function normalizeLocale(tag?: string | null): Locale {
  if (!tag) return 'en';
  if (traditionalChinese.test(tag)) return 'zh-Hant';
  return (
    supportedLocales.find((locale) => locale.toLowerCase() === tag.toLowerCase()) ??
    supportedLocales.find((locale) => language(locale) === language(tag)) ??
    'en'
  );
}

/** None of the supported languages is written from right to left. */
const rightToLeftLocales: readonly Locale[] = [];

export const isRtlLocale = (locale: Locale) => rightToLeftLocales.includes(locale);

/** Returns the supported locale for the system's preferred language. */
export const detectBrowserLocale = () =>
  typeof navigator === 'undefined' ? 'en' : normalizeLocale(navigator.languages?.[0] ?? navigator.language);

/** Returns the locale that was set when the application was built, or else the system's. */
export function resolveAppLocale() {
  const override: unknown = import.meta.env?.VITE_QELVO_LOCALE;
  return typeof override === 'string' && override !== '' ? normalizeLocale(override) : detectBrowserLocale();
}
