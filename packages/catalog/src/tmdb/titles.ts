/*
 * These functions turn the titles that providers write into titles that the film database knows.
 *
 * A title may have thousands of hyphens or brackets. If a pattern tried each of them as a new start, the window
 * would freeze. So `(?<!…)` lets a pattern start only where a run of separators starts, and an open bracket
 * that is never closed matches too, up to the end of the title.
 */

const qualityTokens = new Set([
  'hd',
  'fhd',
  'uhd',
  '4k',
  '1080p',
  '720p',
  '2160p',
  'x264',
  'x265',
  'h264',
  'h265',
  'bluray',
  'webrip',
  'webdl',
]);
const languageCodeTokens = new Set(['en', 'fr', 'de', 'es', 'it', 'ar', 'pt', 'nl', 'tr', 'ru']);

const languagePrefix =
  /^\s*(?:[a-z]{2,5}(?:[-_][a-z]{2,5})?|vostfr|vf|vo|multi(?:\s*lang(?:ue)?)?)\s*[:|/-]+\s*/i;
const bracketPrefix = /^\s*\[[^\]]+\]\s*[:|/-]?\s*/;
const wholeWordYear = /\b(?:19|20)\d{2}\b/;
const bracketedYear = /[([]\s*(?:19|20)\d{2}\s*[)\]]/g;
const releaseWords =
  /\b(?:extended|remastered|unrated|proper|repack|director['’]?s?\s*cut|aac|ac3|dts|hevc|xvid|hdr|dvdrip|brrip)\b/gi;

const squareBrackets = /\[[^\]]*(\]?)/g;
const roundBrackets = /\(([^)]*)(\)?)/g;
const firstToLastLetter = /[\p{L}\p{M}\p{N}](?:.*[\p{L}\p{M}\p{N}])?/su;

const collapseSpaces = (text: string) => text.replace(/\s+/g, ' ').trim();
const isQualityOrLanguage = (token: string) => qualityTokens.has(token) || languageCodeTokens.has(token);

const isNoiseGroup = (group: string) => {
  const text = group.trim().toLowerCase();
  return /^(?:(?:19|20)\d{2}|[a-z]{2,6}(?:[-_][a-z0-9]{2,6})?)$/.test(text) || isQualityOrLanguage(text);
};

const isNoiseToken = (token: string) => {
  const word = firstToLastLetter.exec(token.toLowerCase())?.[0];
  return word === undefined || isQualityOrLanguage(word);
};

const trimNoiseTokens = (tokens: readonly string[]) => {
  const first = tokens.findIndex((token) => !isNoiseToken(token));
  const last = tokens.findLastIndex((token) => !isNoiseToken(token));
  return first < 0 ? [] : tokens.slice(first, last + 1);
};

const removeTags = (title: string) =>
  collapseSpaces(title)
    .replace(languagePrefix, '')
    .replace(bracketPrefix, '')
    .replace(squareBrackets, (group, end: string) => (end ? ' ' : group));

const removeBracketedYear = (title: string) => collapseSpaces(title.replace(bracketedYear, ' '));

const removeNoise = (title: string): string => {
  const text = title
    .replace(roundBrackets, (group, inner: string, end: string) => (end && isNoiseGroup(inner) ? ' ' : group))
    .replace(new RegExp(wholeWordYear, 'g'), ' ')
    .replace(releaseWords, ' ')
    .replace(/[\s._]+/g, ' ')
    .replace(/ ?- ?/g, ' - ');
  return trimNoiseTokens(collapseSpaces(text).split(' ')).join(' ');
};

/**
 * Returns the title without language prefix, brackets, year, quality and release words. A title that has
 * nothing else ("1941", "It", "[REC]") keeps some of them, so that the result isn't empty.
 */
export const cleanTmdbCandidateTitle = (title: string): string =>
  removeNoise(removeTags(title)) || removeBracketedYear(removeTags(title)) || removeBracketedYear(title);

/** Returns a series title without episode numbers such as "S01E02" and "1x02". */
export const stripEpisodeMarkers = (title: string): string =>
  collapseSpaces(
    title
      .replace(/(?<![\s._-])[\s._-]+s\d{1,2}[\s._-]*e\d{1,3}\b/gi, ' ')
      .replace(/(?<![\s._-])[\s._-]+\d{1,2}x\d{1,3}\b/gi, ' '),
  );

/**
 * Returns a simpler form of the title for comparison. Two titles count as the same when their forms are
 * equal.
 */
export const normalizeTmdbMatchTitle = (title: string): string =>
  collapseSpaces(
    cleanTmdbCandidateTitle(title)
      .toLowerCase()
      .replace(/[\s._:|/\\-]+/g, ' ')
      .replace(/[()[\]{}'"]/g, ''),
  );

/**
 * Returns the share of words that two titles have in common, from 0 to 1. Both titles must come from
 * `normalizeTmdbMatchTitle`.
 */
export const calculateTmdbTokenSimilarity = (left: string, right: string): number => {
  const leftTokens = new Set(left.split(' ').filter(Boolean));
  const rightTokens = new Set(right.split(' ').filter(Boolean));
  if (leftTokens.size === 0 || rightTokens.size === 0) return 0;
  const common = [...leftTokens].filter((token) => rightTokens.has(token)).length;
  return common / Math.max(leftTokens.size, rightTokens.size);
};

/** Returns the year of a provider's film or series: `year` if it is valid, else the one in `title`. */
export const resolveTmdbCandidateYear = (year: number | null, title: string): number | null => {
  if (year !== null && year >= 1800 && year <= 2100) return Math.floor(year);
  const inTitle = wholeWordYear.exec(title);
  return inTitle ? Number(inTitle[0]) : null;
};

/** Returns the year of a date text such as "1999-03-31", or null when it has none. */
export const parseTmdbYear = (date: string): number | null => {
  const year = Number(date.trim().slice(0, 4));
  return Number.isFinite(year) && year > 1800 ? year : null;
};
