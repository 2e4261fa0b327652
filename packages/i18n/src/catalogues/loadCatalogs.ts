import { type Locale, normalizeLocale } from '../locales';
import { localeCatalog as english } from './locale-en';

export type MessageKey = keyof typeof english;
export type LocaleCatalog = Readonly<Record<MessageKey, string>>;
type CatalogLoader = () => Promise<{ readonly localeCatalog?: LocaleCatalog }>;

/**
 * One line for each translation, for example `de: () => import('./catalogues/locale-de')`.
 * A locale without a loader shows English.
 */
const runtimeLocaleCatalogLoaders: { readonly [Tag in Locale]?: CatalogLoader } = {};

export function createCatalogs(loaders = runtimeLocaleCatalogLoaders) {
  const loaded = new Map<Locale, LocaleCatalog>([['en', english]]);
  const pending = new Map<Locale, Promise<void>>();

  async function load(locale: Locale, loader: CatalogLoader) {
    const { localeCatalog } = await loader();
    if (localeCatalog) loaded.set(locale, localeCatalog);
  }

  return {
    /** Loads the texts of a language once; a failed load rejects, and the next call tries again. */
    preload(tag?: string | null): Promise<void> {
      const locale = normalizeLocale(tag);
      const loader = loaders[locale];
      if (loaded.has(locale) || !loader) return Promise.resolve();
      const running = pending.get(locale) ?? load(locale, loader).finally(() => pending.delete(locale));
      pending.set(locale, running);
      return running;
    },
    /** The text in this language, in English while it has none, and the key itself when English lacks it too. */
    text(locale: Locale, key: string): string {
      const own = loaded.get(locale) ?? english;
      if (Object.hasOwn(own, key)) return own[key as MessageKey];
      return Object.hasOwn(english, key) ? english[key as MessageKey] : key;
    },
  };
}
