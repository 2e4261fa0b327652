/*
 * Checks how provider titles are cleaned, how episode markers and years are read, and that very
 * long runs of separators don't slow the patterns down. The tables pair a raw title with its
 * expected form.
 */
import { expect, it } from 'vitest';
import {
  cleanTmdbCandidateTitle,
  normalizeTmdbMatchTitle,
  resolveTmdbCandidateYear,
  stripEpisodeMarkers,
} from './titles';

// The last rows cover the fallbacks. For "[TIDE] (2007)", removing tags and year leaves nothing,
// so only the year is taken from the raw title and "[TIDE]" remains.
it.each([
  ['FR: The Silent Harbour', 'The Silent Harbour'],
  ['VOSTFR - Le Phare', 'Le Phare'],
  ['PT-BR | O Farol (2019)', 'O Farol'],
  ['[4K] The.Silent.Harbour.2019.1080p', 'The Silent Harbour'],
  ['MULTI LANG | Night Ferry (MULTI) [HEVC]', 'Night Ferry'],
  ['Night HEVC Ferry 1080p in Fog', 'Night Ferry 1080p in Fog'],
  ["The Tide Director's Cut EXTENDED", 'The Tide'],
  ['Lighthouse (the long way home)', 'Lighthouse (the long way home)'],
  ['Lighthouse (the (long) way)', 'Lighthouse (the (long) way)'],
  ['Lighthouse [Extra (Night', 'Lighthouse [Extra (Night'],
  ['RU - Брат 2 (2000) HD', 'Брат 2'],
  ['灯台 1080p', '灯台'],
  ['1941', '1941'],
  ['It (2017)', 'It'],
  ['EN - 1941 (1979) [4K]', '1941'],
  ['[TIDE] (2007)', '[TIDE]'],
  ['(2007)', ''],
])('cleans %s', (title, cleaned) => {
  expect(cleanTmdbCandidateTitle(title)).toBe(cleaned);
});

it.each([
  ['Harbour Lights S02E11 The Storm', 'Harbour Lights The Storm'],
  ['Harbour Lights 2x11', 'Harbour Lights'],
  ['Harbour Lights s1.e2', 'Harbour Lights'],
])('takes the episode out of %s', (title, stripped) => {
  expect(stripEpisodeMarkers(title)).toBe(stripped);
});

it('takes the year from the title only when the record has none', () => {
  // A fraction is rounded down, 0 is outside the valid range, and "12019" holds no year that
  // stands as a word of its own.
  expect(resolveTmdbCandidateYear(2001.5, 'Harbour (1999)')).toBe(2001);
  expect(resolveTmdbCandidateYear(0, 'Harbour (1999)')).toBe(1999);
  expect(resolveTmdbCandidateYear(null, 'Harbour 12019')).toBeNull();
});

// If the patterns tried each character as a new start, each of these titles would take many seconds.
it.each(['-', '.', ':', '(', '['])('reads a title of countless "%s" at once', (letter) => {
  // The processor's time, not the clock's: other programs may keep the machine busy.
  const start = process.cpuUsage();
  // A title of separators alone normalises to an empty text, so the raw title is used to give the
  // episode patterns the long run too.
  for (const title of [letter.repeat(100_000), `a${letter.repeat(100_000)}b`])
    stripEpisodeMarkers(normalizeTmdbMatchTitle(title) || title);
  // In microseconds, so the limit is two seconds.
  expect(process.cpuUsage(start).user).toBeLessThan(2_000_000);
});
