import type { Asset } from '@qelvo/library';

// No letter may stand before "EP" or "E". Otherwise "The 100 - Pilot" would be episode 100.
const numberPatterns = [
  /(?<!\p{L})EP[\s._-]*0*(\d{1,4})/iu,
  /S\s*0*\d{1,3}[\s._-]*E[\s._-]*0*(\d{1,4})/i,
  /(?<!\p{L})E[\s._-]*0*(\d{1,4})/iu,
  /episode\s*0*(\d{1,4})/i,
];

/** Returns the episode number in the title, or else the episode's place in its list, counted from 1. */
export function resolveEpisodeNumberFromTitle(title: string, index: number): number {
  const digits = numberPatterns.map((pattern) => pattern.exec(title)?.[1]).find(Boolean);
  return Number(digits) || index + 1;
}

export const resolveEpisodeSeason = ({ season }: Asset) => (season !== null && season > 0 ? season : null);

/** Returns the number that the episode's card shows. */
export function resolveEpisodeNumber(episode: Asset, episodes: readonly Asset[]): number {
  const { filteredEpisodes } = resolveSeasons(episodes, episode.season);
  return resolveEpisodeNumberFromTitle(episode.name, Math.max(0, filteredEpisodes.indexOf(episode)));
}

export interface Seasons {
  readonly availableSeasonNumbers: readonly number[];
  /** Null when no episode has a season. */
  readonly effectiveSeasonNumber: number | null;
  readonly filteredEpisodes: readonly Asset[];
}

/** Selects the chosen season if the series has it, else the first season. */
export function resolveSeasons(episodes: readonly Asset[], chosenSeason: number | null): Seasons {
  const seasons = new Set(episodes.flatMap((episode) => resolveEpisodeSeason(episode) ?? []));
  const availableSeasonNumbers = [...seasons].sort((a, b) => a - b);
  const shown = chosenSeason !== null && seasons.has(chosenSeason) ? chosenSeason : availableSeasonNumbers[0];
  return {
    availableSeasonNumbers,
    effectiveSeasonNumber: shown ?? null,
    filteredEpisodes: shown ? episodes.filter(({ season }) => season === shown) : episodes,
  };
}
