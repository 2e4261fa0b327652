import { createTranslator, preloadLocaleCatalog, resolveAppLocale } from '@qelvo/i18n';
import { useEffect, useState } from 'react';
import type { Translate } from '../contracts';

/** The language of this run. A new `t` comes with its texts; until then, and without them, it speaks English. */
export function useAppTranslator() {
  const [locale] = useState(resolveAppLocale);
  const [t, setTranslator] = useState<Translate>(() => createTranslator(locale));
  useEffect(() => {
    document.documentElement.lang = locale;
    if (locale === 'en') return;
    preloadLocaleCatalog(locale).then(
      () => setTranslator(() => createTranslator(locale)),
      () => {},
    );
  }, [locale]);
  return { locale, t };
}
