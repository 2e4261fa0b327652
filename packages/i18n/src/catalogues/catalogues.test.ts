/*
 * Loads the catalogue of every supported locale through the app's own loader and compares it with
 * the English one, which sets the keys and placeholders. A first pass checks the form of each
 * text, and a second finds texts still equal to English. Loaded catalogues stay in the
 * translator's shared map, so both passes use the same objects.
 */
import { expect, it } from 'vitest';
import { type Locale, supportedLocales } from '../locales';
import { getLoadedLocaleCatalogs, preloadLocaleCatalog } from '../translator';
import { localeCatalog as english } from './locale-en';
import type { MessageKey } from './localeCatalog';

const keys = Object.keys(english) as MessageKey[];

/** The keys whose texts are the same in every language: names, abbreviations and a few labels. */
const englishEverywhere: readonly MessageKey[] = [
  ...keys.filter((key) => key.startsWith('tv.browse.playlist.icon.') || key.startsWith('tv.playback.epg.')),
  'backup.gdrive.title',
  'desktop.download.progress.percent',
  'tv.browse.action.ok',
  'tv.browse.detail.label.quality.hd',
  'tv.browse.detail.label.tmdb',
  'tv.playback.action.openEpg',
  'tv.shell.settings.action.platforms.url',
  'tv.shell.sidebar.category.home',
  'tvGuide.timeline.now',
];

/** Other English texts that a translation may keep, because the language uses the same words. */
const loanWords: Partial<Record<Locale, readonly string[]>> = {
  da: ['Catch-Up', 'Download', 'Downloads', 'Trailer'],
  de: ['Audio', 'Catch-Up', 'Downloads', 'Phase 1', 'Trailer'],
  el: ['Catch-Up'],
  es: ['Audio', 'Catch-Up', 'Series'],
  fi: ['Audio', 'Catch-Up'],
  fr: ['Audio', 'Catch-Up', 'Danger', 'Phase 1'],
  hr: ['Audio', 'Catch-Up'],
  it: ['Audio', 'Cast', 'Catch-Up', 'File: {fileName}', 'Password', 'Trailer'],
  nb: ['Catch-Up', 'Trailer'],
  nl: ['Audio', 'Cast', 'Catch-Up', 'Downloads', 'Series', 'Trailer'],
  pl: ['Audio', 'Catch-Up'],
  'pt-PT': ['Catch-Up', 'Trailer'],
  sv: ['Audio', 'Catch-Up', 'Trailer'],
  tr: ['Catch-Up'],
};

/**
 * Sorted, because a translation may put placeholders in another order. Without a match, `match`
 * returns null, hence the empty list.
 */
const listPlaceholders = (text: string) => (text.match(/\{\w+\}|%@/g) ?? []).sort();

async function load(locale: Locale) {
  await preloadLocaleCatalog(locale);
  const catalog = getLoadedLocaleCatalogs().get(locale);
  // Preloading also resolves when a module exports no `localeCatalog`; then nothing is in the map.
  if (!catalog) throw new Error(`No catalogue for ${locale}`);
  return catalog;
}

it.each(supportedLocales)('%s has one clean line for every key, with its placeholders', async (locale) => {
  const catalog = await load(locale);
  // Only the expected keys are sorted here, so each catalogue must itself list its keys in this
  // order.
  expect(Object.keys(catalog)).toEqual([...keys].sort());
  for (const key of keys) {
    expect(catalog[key], key).toMatch(/^\S(.*\S)?$/);
    // A translation has each placeholder once. As English is tested too, it can't repeat one
    // either.
    expect(listPlaceholders(catalog[key]), key).toEqual([...new Set(listPlaceholders(english[key]))]);
  }
});

it.each(supportedLocales.filter((locale) => locale !== 'en'))(
  '%s leaves nothing untranslated',
  async (locale) => {
    const catalog = await load(locale);
    const untranslated = keys.filter(
      (key) => catalog[key] === english[key] && !englishEverywhere.includes(key),
    );
    // Equality works both ways: a loan word that is no longer used fails too. A locale without an
    // entry may keep none.
    expect(new Set(untranslated.map((key) => english[key]))).toEqual(new Set(loanWords[locale]));
  },
);
