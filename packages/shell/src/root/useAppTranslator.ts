/*
 * Chooses the language once, marks the document with it, and builds the translator again when the
 * language's catalogue has arrived.
 */
import { warn } from '@qelvo/common';
import type { Translator } from '@qelvo/i18n';
import { createTranslator, isRtlLocale, preloadLocaleCatalog, resolveAppLocale } from '@qelvo/i18n';
import { useEffect, useState } from 'react';

/**
 * Returns the interface's language and its translator. `t` gives English texts until the translation is
 * loaded.
 */
export function useAppTranslator() {
  const [locale] = useState(resolveAppLocale);
  const [t, setTranslator] = useState<Translator>(() => createTranslator(locale));
  useEffect(() => {
    document.documentElement.lang = locale;
    document.documentElement.dir = isRtlLocale(locale) ? 'rtl' : 'ltr';
    // English needs no catalogue, but the document's language and direction must be set before
    // this return.
    if (locale === 'en') return;
    // If loading fails, the first translator stays in use.
    preloadLocaleCatalog(locale).then(
      () => setTranslator(() => createTranslator(locale)),
      (error: unknown) => warn('[shell] language not loaded', error),
    );
  }, [locale]);
  return { locale, t };
}
