import { asList, asRecord } from '../foundations/values';
import { asText } from './ranking';

interface TrailerCandidate {
  readonly key: string;
  readonly official: boolean;
  readonly type: string;
  readonly language: string;
}

/** Returns the answer's videos that are on YouTube, because others can't be played. */
export const parseTrailerCandidates = (body: unknown, requestLanguage: string): TrailerCandidate[] =>
  asList(asRecord(body).results).flatMap((value) => {
    const video = asRecord(value);
    const key = asText(video.key)?.trim();
    if (asText(video.site)?.toLowerCase() !== 'youtube' || !key) return [];
    return {
      key,
      official: Boolean(video.official),
      type: (asText(video.type) ?? '').toLowerCase(),
      language: (asText(video.iso_639_1) ?? requestLanguage).toLowerCase(),
    };
  });

const typeScores: Readonly<Record<string, number>> = { trailer: 60, teaser: 20 };

const scoreTrailerCandidate = (candidate: TrailerCandidate, primaryLanguage: string) =>
  (candidate.official ? 100 : 0) +
  (candidate.language === primaryLanguage ? 80 : 0) +
  (typeScores[candidate.type] ?? 0);

/**
 * Returns the YouTube key of the best trailer, or of the first one if several are equally good. Null when
 * there are no candidates.
 */
export const pickTrailerKey = (
  candidates: readonly TrailerCandidate[],
  requestedLanguage: string,
): string | null => {
  const primaryLanguage = (requestedLanguage.trim().split('-', 1)[0] ?? '').toLowerCase();
  const scored = candidates.map((candidate) => ({
    key: candidate.key,
    score: scoreTrailerCandidate(candidate, primaryLanguage),
  }));
  return scored.sort((left, right) => right.score - left.score)[0]?.key ?? null;
};
