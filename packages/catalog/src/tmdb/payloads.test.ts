import type { Asset } from '@qelvo/library';
import { describe, expect, it } from 'vitest';
import {
  applyTmdbPayloadToItem,
  createTmdbNoMatchPayload,
  isTmdbPayloadCurrent,
  readTmdbPayloadFromMetadataBlob,
  resolveTmdbImageUrl,
  type TmdbPayload,
  tmdbNoMatchTtlMs,
  writeTmdbPayloadToMetadataBlob,
} from './payloads';

const now = Date.UTC(2030, 0, 10);

const match = (language: string, changes: Partial<TmdbPayload> = {}): TmdbPayload => ({
  ...createTmdbNoMatchPayload(language, now),
  tmdbId: 7,
  tmdbRating: 8.1,
  tmdbOverview: `overview in ${language}`,
  tmdbMatchStatus: 'matched',
  tmdbPosterPath: '/poster.jpg',
  ...changes,
});

const film = { tmdbRating: 5, tmdbOverview: 'from the provider', metadataBlob: null } as Asset;

describe('a metadata blob', () => {
  const blob = ['de', 'en'].reduce<string>(
    (text, language) => writeTmdbPayloadToMetadataBlob(text, match(language)),
    '{"own":1}',
  );

  it.each([
    ['de-AT', 'de'],
    ['en-US', 'en'],
    ['fr', undefined],
    ['constructor', undefined],
  ])('read for %s gives %s', (language, found) => {
    expect(readTmdbPayloadFromMetadataBlob(blob, language)?.language).toBe(found);
  });

  it('gives the match that was found after the answer "no match" had expired', () => {
    const missed = writeTmdbPayloadToMetadataBlob(null, createTmdbNoMatchPayload('pt-PT', now));
    const found = writeTmdbPayloadToMetadataBlob(missed, match('pt'));
    const read = (time: number) => readTmdbPayloadFromMetadataBlob(found, 'pt-PT', time)?.tmdbMatchStatus;
    expect([read(now), read(now + tmdbNoMatchTtlMs)]).toEqual(['no-match', 'matched']);
  });

  it('keeps other keys, and is made anew when it cannot be read', () => {
    expect(JSON.parse(blob).own).toBe(1);
    expect(Object.keys(JSON.parse(writeTmdbPayloadToMetadataBlob('no json', match('de'))))).toEqual([
      'tmdbByLanguage',
    ]);
  });
});

it.each([
  ['a match', match('en', { tmdbCheckedAt: 1 }), true],
  ['a match by older rules', match('en', { tmdbMatchVersion: 1 }), false],
  ['a fresh no-match', createTmdbNoMatchPayload('en', now - tmdbNoMatchTtlMs + 1), true],
  ['an old no-match', createTmdbNoMatchPayload('en', now - tmdbNoMatchTtlMs), false],
])('tells whether %s is current', (_, payload, isCurrent) => {
  expect(isTmdbPayloadCurrent(payload, now)).toBe(isCurrent);
});

it("gives up the provider's own data only for a match", () => {
  const unmatched = applyTmdbPayloadToItem(film, createTmdbNoMatchPayload('en'));
  expect(unmatched).toMatchObject({ tmdbId: null, tmdbRating: 5, tmdbOverview: 'from the provider' });

  const blank = applyTmdbPayloadToItem(unmatched, match('en', { tmdbOverview: ' ' }));
  expect(blank).toMatchObject({ tmdbId: 7, tmdbRating: 8.1, tmdbOverview: 'from the provider' });

  const lost = applyTmdbPayloadToItem(blank, createTmdbNoMatchPayload('en'));
  expect(lost).toMatchObject({ tmdbId: null, tmdbRating: null, tmdbOverview: '' });
});

it('takes artwork from the English match only', () => {
  const german = applyTmdbPayloadToItem(film, match('de'));
  expect(resolveTmdbImageUrl(german, 'poster')).toBeNull();

  const english = applyTmdbPayloadToItem(
    german,
    match('en', { tmdbBackdropPath: 'https://art.example/b.jpg' }),
  );
  expect(resolveTmdbImageUrl(english, 'poster')).toMatch(/\/t\/p\/original\/poster\.jpg$/);
  expect(resolveTmdbImageUrl(english, 'backdrop')).toBe('https://art.example/b.jpg');
});
