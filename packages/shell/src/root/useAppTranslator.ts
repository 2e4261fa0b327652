import { warn } from '@qelvo/common';
import type { Translator } from '@qelvo/i18n';
import { createTranslator, preloadLocaleCatalog, resolveAppLocale } from '@qelvo/i18n';
import { useEffect, useState } from 'react';

/** The language of this run. A new `t` comes with its texts; until then, and without them, it speaks English. */
export function useAppTranslator() {
  const [locale] = useState(resolveAppLocale);
  const [t, setTranslator] = useState<Translator>(() => createTranslator(locale));
  useEffect(() => {
    document.documentElement.lang = locale;
    if (locale === 'en') return;
    preloadLocaleCatalog(locale).then(
      () => setTranslator(() => createTranslator(locale)),
      (error: unknown) => warn('[shell] language not loaded', error),
    );
  }, [locale]);
  return { locale, t };
}
