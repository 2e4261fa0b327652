/*
 * Tests the path from a language tag to a finished text: normalising the tag, loading its
 * catalogue, looking up a key and filling placeholders. The catalogue tests pass their own loaders
 * to `createCatalogs`, so each has a fresh cache, while the `resolveTranslator` test uses the
 * app's shared one and the real German file.
 */
import { describe, expect, it, vi } from 'vitest';
import { createCatalogs } from './catalogues/loadCatalogs';
import { localeCatalog as english } from './catalogues/locale-en';
import type { LocaleCatalog } from './catalogues/localeCatalog';
import { fillText } from './fillText';
import { normalizeLocale } from './locales';
import { resolveTranslator } from './translator';

describe('normalizeLocale', () => {
  // In "zh-Hans-HK" the region doesn't count, because the script directly follows "zh". "pt_PT"
  // gives English, since only hyphens separate the parts of a tag.
  it.each([
    ['DE', 'de'],
    ['pt-BR', 'pt-PT'],
    ['zh-hant', 'zh-Hant'],
    ['zh-TW', 'zh-Hant'],
    ['zh-HK', 'zh-Hant'],
    ['zh-mo', 'zh-Hant'],
    ['zh-Hant-CN', 'zh-Hant'],
    ['zh-Hans-HK', 'zh-Hans'],
    ['zh', 'zh-Hans'],
    ['ja', 'en'],
    ['nb-NO', 'nb'],
    ['no', 'en'],
    ['pt_PT', 'en'],
    ['', 'en'],
  ])('%s is %s', (tag, locale) => expect(normalizeLocale(tag)).toBe(locale));
});

describe('catalogues', () => {
  const german: LocaleCatalog = { ...english, 'tv.browse.action.cancel': 'Abbrechen' };

  it('shows English until the language has arrived, and shares one load', async () => {
    let loads = 0;
    const catalogs = createCatalogs({
      de: async () => {
        loads += 1;
        return { localeCatalog: german };
      },
    });
    expect(catalogs.text('de', 'tv.browse.action.cancel')).toBe('Cancel');
    // Both tags become "de", so the second call gets the promise that is still pending.
    await Promise.all([catalogs.preload('de-AT'), catalogs.preload('de')]);
    await catalogs.preload('de');
    expect(loads).toBe(1);
    expect(catalogs.text('de', 'tv.browse.action.cancel')).toBe('Abbrechen');
    expect(catalogs.text('de', 'desktop.download.error.nonsense')).toBe('desktop.download.error.nonsense');
    // Every object inherits `constructor`, so a lookup that included inherited properties would
    // return a function here.
    expect(catalogs.text('de', 'constructor')).toBe('constructor');
  });

  it('tries again after a failed load, and needs nothing for a language without texts', async () => {
    let fails = true;
    const catalogs = createCatalogs({
      de: async () => {
        if (fails) throw new Error('offline');
        return { localeCatalog: german };
      },
    });
    await expect(catalogs.preload('de')).rejects.toThrow('offline');
    expect(catalogs.text('de', 'tv.browse.action.cancel')).toBe('Cancel');
    fails = false;
    // The failed promise has left the pending map, so this call runs the loader again.
    await catalogs.preload('de');
    expect(catalogs.text('de', 'tv.browse.action.cancel')).toBe('Abbrechen');
    // There is no loader for "fr", so this resolves at once and the texts stay English.
    await catalogs.preload('fr');
    expect(catalogs.text('fr', 'tv.browse.action.cancel')).toBe('Cancel');
  });
});

it('names things in the language that the application was built for', async () => {
  vi.stubEnv('VITE_QELVO_LOCALE', 'de');
  const t = await resolveTranslator();
  vi.unstubAllEnvs();
  // A failed load would give "Cancel" instead of an error, so this also proves that the German
  // texts arrived.
  expect(t('tv.browse.action.cancel')).toBe('Abbrechen');
});

describe('fillText', () => {
  // Inserted values aren't scanned again, so "{progress}" inside a title stays. In the last case
  // "a" and "b" are taken by number, which leaves "c" for the plain "%@".
  it.each([
    [
      '{title}: {progress} downloaded',
      { title: '{progress} $& $1', progress: '5%' },
      '{progress} $& $1: 5% downloaded',
    ],
    ['{total} / {downloaded}', { downloaded: 1, total: 2 }, '2 / 1'],
    ['{count} of {constructor}', { count: 0 }, '0 of {constructor}'],
    ['Signed in as %@', ['%@ $&'], 'Signed in as %@ $&'],
    ['%2$@ before %1$@, then %@', ['a', 'b', 'c'], 'b before a, then c'],
  ])('%s', (template, values, text) => expect(fillText(template, values)).toBe(text));
});
