/*
 * Checks the texts made for cards, the hero and the guide, mostly with tables of inputs and
 * expected results. The film and the series are shared by the tests, which spread them into new
 * objects instead of changing them.
 */
import { createAsset, createSeries } from '@qelvo/library/testing';
import { expect, test } from 'vitest';
import { createMatchedBlob } from '../testing/filmData';
import { formatGuideTimeRange, formatPlaybackClockSimple, formatSeasonEpisodeLabel } from './formatters';
import {
  getItemSecondaryText,
  resolveHeroMetadata,
  resolveHeroOverviewText,
  resolveScorePercent,
} from './itemTexts';

const film = createAsset({ id: 'film', type: 'movie' });
const series = createSeries({ id: 'show' });

// The digits after the "E" give the episode, so "E05" becomes 5. An episode 0 counts as missing,
// just like a name without a number, and falls back to 1; a season of 0 or null becomes 1.
test.each([
  [2, 'Show S02E05', 'S2 E5'],
  [0, 'Show E0', 'S1 E1'],
  [null, 'Pilot', 'S1 E1'],
])('season %s and the name %s give %s', (season, name, label) => {
  expect(formatSeasonEpisodeLabel({ season, name })).toBe(label);
});

test('clocks', () => {
  // Negative times become zero, and parts of a second are dropped: 3599.9 must not turn into an
  // hour.
  expect([-10, 59, 3599.9, 3600].map(formatPlaybackClockSimple)).toEqual([
    '00:00',
    '00:59',
    '59:59',
    '1:00:00',
  ]);
  expect(formatGuideTimeRange({ startAt: '', stopAt: 'soon' })).toBe('--:-- - --:--');
});

// 7.25 gives 72.5, which is rounded up to 73, and 10.4 is cut to 100. A rating of 0 means none.
// The last row has an outdated match, so its rating is not used.
test.each([
  [{ tmdbRating: 7.25 }, 73],
  [{ tmdbRating: 10.4 }, 100],
  [{ tmdbRating: 0 }, null],
  [{ tmdbRating: 6.8, metadataBlob: createMatchedBlob({}) }, 68],
  [{ tmdbRating: 6.8, metadataBlob: createMatchedBlob({ tmdbMatchVersion: 1 }) }, null],
])('score %#', (fields, score) => {
  expect(resolveScorePercent({ ...film, ...fields })).toBe(score);
});

const metadataBlob = createMatchedBlob({
  tmdbReleaseYear: 2001,
  tmdbGenres: ['Drama', 'Crime', 'Mystery'],
  tmdbRuntimeMinutes: 135,
  tmdbOverview: 'Matched',
});

// Matched data wins over the record's: 2001 replaces 1999, the third genre is dropped, and 135
// minutes become 2h 15m. Without a match, the 5400 seconds of the file are shown as a clock.
test.each([
  [film, '----; Unknown; --:--'],
  [{ ...film, year: 1999, mediaLength: 5400 }, '1999; Unknown; 1:30:00'],
  [{ ...film, year: 1999, metadataBlob }, '2001; Drama, Crime; 2h 15m'],
  [{ ...series, metadataBlob }, '2001; Drama, Crime; 24 Episodes'],
])('facts %#', (item, facts) => {
  const options = { seriesEpisodeCount: 24, unknownGenreLabel: 'Unknown' };
  expect(resolveHeroMetadata(item, null, 'en-GB', options).join('; ')).toBe(facts);
});

test("the story is the film database's in the reader's language, else the record's, and never an address", () => {
  const matched = { ...film, tmdbOverview: 'Own', metadataBlob };
  expect(resolveHeroOverviewText(matched, null, 'en')).toBe('Matched');
  expect(resolveHeroOverviewText(matched, null, 'de')).toBe('Own');
  // The spaces are trimmed before the test for an address. The series then falls back to its
  // description, which is not consulted for a film.
  const tmdbOverview = ' https://panel.example/a.jpg ';
  expect(getItemSecondaryText({ ...film, tmdbOverview })).toBeNull();
  expect(getItemSecondaryText({ ...series, tmdbOverview, description: 'Told' })).toBe('Told');
});
