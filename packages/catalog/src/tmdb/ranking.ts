/*
 * Turns raw search results of the film database into checked records and picks the one that best
 * fits a wanted title and year. Parsing replaces fields of the wrong type with null or a default,
 * ranking drops results that don't fit and adds scores to the rest, and the comparison sorts by
 * those scores. The service also uses the comparison by itself, to weigh the picks of several
 * languages against each other.
 */
import { asRecord, type JsonRecord } from '../foundations/values';
import { calculateTmdbTokenSimilarity, normalizeTmdbMatchTitle, parseTmdbYear } from './titles';

export interface TmdbSearchResult {
  readonly id: number | null;
  readonly title: string;
  readonly originalTitle: string;
  readonly releaseYear: number | null;
  readonly voteAverage: number | null;
  readonly voteCount: number;
  readonly popularity: number;
  readonly overview: string;
  readonly posterPath: string | null;
  readonly backdropPath: string | null;
  /**
   * Position in the search response. It is the last tie-break, and the lower one wins.
   */
  readonly searchIndex: number;
}

export interface RankedTmdbResult extends TmdbSearchResult {
  /** 3: same title. 2: same original title. 1: similar title and same year. */
  readonly matchClass: 1 | 2 | 3;
  /**
   * 0: the years differ. 1: at least one year is unknown. 2: the years are equal.
   */
  readonly yearAgreement: 0 | 1 | 2;
  readonly artworkScore: number;
}

export const asText = (value: unknown): string | null => (typeof value === 'string' ? value : null);
export const asNumber = (value: unknown): number | null => (typeof value === 'number' ? value : null);

/** Films have "title" and "release_date", series "name" and "first_air_date". */
export const readReleaseYear = (source: JsonRecord): number | null =>
  parseTmdbYear(asText(source.release_date) ?? asText(source.first_air_date) ?? '');

export const parseTmdbSearchResult = (value: unknown, searchIndex: number): TmdbSearchResult => {
  const source = asRecord(value);
  return {
    id: asNumber(source.id),
    title: asText(source.title) ?? asText(source.name) ?? '',
    originalTitle: asText(source.original_title) ?? asText(source.original_name) ?? '',
    releaseYear: readReleaseYear(source),
    voteAverage: asNumber(source.vote_average),
    voteCount: asNumber(source.vote_count) ?? 0,
    popularity: asNumber(source.popularity) ?? 0,
    overview: asText(source.overview) ?? '',
    posterPath: asText(source.poster_path),
    backdropPath: asText(source.backdrop_path),
    searchIndex,
  };
};

const resolveYearAgreement = (sourceYear: number | null, releaseYear: number | null) => {
  // An unknown year ranks between agreement and conflict, so a result without a date still beats
  // one from the wrong year.
  if (sourceYear === null || releaseYear === null) return 1;
  return sourceYear === releaseYear ? 2 : 0;
};

/** Adds to a search result how well it fits the title and year. Null when the result is no match at all. */
export const rankTmdbSearchResult = (
  result: TmdbSearchResult,
  query: string,
  sourceYear: number | null,
): RankedTmdbResult | null => {
  const queryTitle = normalizeTmdbMatchTitle(query);
  const title = normalizeTmdbMatchTitle(result.title);
  const originalTitle = normalizeTmdbMatchTitle(result.originalTitle);
  const yearAgreement = resolveYearAgreement(sourceYear, result.releaseYear);
  // A function, so that words are compared only when neither title is equal and the years agree.
  // Three common words out of four reach 0.75, two out of three (0.67) don't.
  const isSimilar = () =>
    calculateTmdbTokenSimilarity(queryTitle, title) >= 0.75 ||
    calculateTmdbTokenSimilarity(queryTitle, originalTitle) >= 0.75;

  let matchClass: RankedTmdbResult['matchClass'];
  // A missing title is parsed as an empty text, so without the check for an empty query the two
  // would count as the same title.
  if (queryTitle && queryTitle === title) matchClass = 3;
  else if (queryTitle && queryTitle === originalTitle) matchClass = 2;
  else if (yearAgreement === 2 && isSimilar()) matchClass = 1;
  else return null;

  // From 0 to 3. A poster alone (2) outweighs a backdrop alone (1).
  const artworkScore = (result.posterPath ? 2 : 0) + (result.backdropPath ? 1 : 0);
  return { ...result, matchClass, yearAgreement, artworkScore };
};

/** Negative when `left` is the better match. */
export const compareRankedTmdbResults = (left: RankedTmdbResult, right: RankedTmdbResult): number =>
  right.matchClass - left.matchClass ||
  right.yearAgreement - left.yearAgreement ||
  right.artworkScore - left.artworkScore ||
  right.voteCount - left.voteCount ||
  right.popularity - left.popularity ||
  left.searchIndex - right.searchIndex;

/**
 * The empty list in place of null makes `flatMap` drop results that don't match. It also builds a
 * new array, so sorting leaves the caller's list as it was.
 */
export const pickBestSearchResult = (
  results: readonly TmdbSearchResult[],
  query: string,
  sourceYear: number | null,
): RankedTmdbResult | null =>
  results
    .flatMap((result) => rankTmdbSearchResult(result, query, sourceYear) ?? [])
    .sort(compareRankedTmdbResults)[0] ?? null;
