import { type Locale, normalizeLocale } from '../locales';
import { localeCatalog as english } from './locale-en';
import type { LocaleCatalog, MessageKey } from './localeCatalog';

type CatalogLoader = () => Promise<{ readonly localeCatalog?: LocaleCatalog }>;

/** Each translation is a file of its own in the build, so the app loads only the language that it shows. */
const runtimeLocaleCatalogLoaders: Readonly<Record<Locale, CatalogLoader>> = {
  cs: () => import('./locale-cs'),
  da: () => import('./locale-da'),
  de: () => import('./locale-de'),
  el: () => import('./locale-el'),
  en: async () => ({ localeCatalog: english }),
  es: () => import('./locale-es'),
  fi: () => import('./locale-fi'),
  fr: () => import('./locale-fr'),
  hi: () => import('./locale-hi'),
  hr: () => import('./locale-hr'),
  it: () => import('./locale-it'),
  nb: () => import('./locale-nb'),
  nl: () => import('./locale-nl'),
  pl: () => import('./locale-pl'),
  'pt-PT': () => import('./locale-pt_pt'),
  sv: () => import('./locale-sv'),
  tr: () => import('./locale-tr'),
  'zh-Hans': () => import('./locale-zh_hans'),
  'zh-Hant': () => import('./locale-zh_hant'),
};

export function createCatalogs(
  loaders: Partial<Record<Locale, CatalogLoader>> = runtimeLocaleCatalogLoaders,
) {
  const loaded = new Map<Locale, LocaleCatalog>([['en', english]]);
  const pending = new Map<Locale, Promise<void>>();

  async function load(locale: Locale, loader: CatalogLoader) {
    const { localeCatalog } = await loader();
    if (localeCatalog) loaded.set(locale, localeCatalog);
  }

  return {
    /** Returns the map itself, not a copy. A language that is loaded later appears in it too. */
    getLoaded: (): ReadonlyMap<Locale, LocaleCatalog> => loaded,
    /** Loads the texts of a language once; a failed load rejects, and the next call tries again. */
    preload(tag?: string | null): Promise<void> {
      const locale = normalizeLocale(tag);
      const loader = loaders[locale];
      if (loaded.has(locale) || !loader) return Promise.resolve();
      const running = pending.get(locale) ?? load(locale, loader).finally(() => pending.delete(locale));
      pending.set(locale, running);
      return running;
    },
    /** Returns the text in this language, else in English. If there is neither, returns the key itself. */
    text(locale: Locale, key: string): string {
      const own = loaded.get(locale) ?? english;
      if (Object.hasOwn(own, key)) return own[key as MessageKey];
      return Object.hasOwn(english, key) ? english[key as MessageKey] : key;
    },
  };
}
