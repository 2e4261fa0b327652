import {
  type CatalogItem,
  isTmdbPayloadCurrent,
  readMatchedTmdbPayloadFromMetadataBlob,
  readTmdbPayloadFromMetadataBlob,
} from '@qelvo/catalog';
import { type Asset, isSeriesRecord } from '@qelvo/library';
import { formatPlaybackClockSimple, unknownTime } from './formatters';

/** Some providers put a picture's URL into the description. Such a URL is not shown as text. */
export function sanitizeOverviewText(value: string | null | undefined): string | null {
  const text = value?.trim();
  return text && !/^https?:\/\/\S+$/i.test(text) ? text : null;
}

export function getOverviewText(item: CatalogItem, episode: Asset | null): string | null {
  if (isSeriesRecord(item)) {
    return sanitizeOverviewText(item.tmdbOverview) ?? sanitizeOverviewText(item.description);
  }
  return sanitizeOverviewText(episode?.tmdbOverview || item.tmdbOverview);
}

/** Returns TMDB's description in the language `locale`, or else the description in the library. */
export function resolveHeroOverviewText(
  item: CatalogItem,
  episode: Asset | null,
  locale: string,
  options: { readonly fallbackOverviewLabel?: string } = {},
): string | null {
  const translated = readMatchedTmdbPayloadFromMetadataBlob(item.metadataBlob, locale)?.tmdbOverview;
  if (translated?.trim()) return translated;
  return getOverviewText(item, episode) ?? (options.fallbackOverviewLabel?.trim() || null);
}

/**
 * Returns the second line of a card: the year of a film, or else the description. Null when there is neither.
 */
export const getItemSecondaryText = (item: CatalogItem): string | null =>
  !isSeriesRecord(item) && item.year ? String(item.year) : getOverviewText(item, null);

/**
 * Returns the TMDB rating from 0 to 100, or null if the item has none. Also null if an older version of Qelvo
 * matched the item with TMDB, because the rating may belong to another film.
 */
export function resolveScorePercent({ metadataBlob, tmdbRating }: CatalogItem): number | null {
  if (!tmdbRating || !(tmdbRating > 0)) return null;
  const payload = metadataBlob ? readTmdbPayloadFromMetadataBlob(metadataBlob, 'en') : null;
  if (payload && !isTmdbPayloadCurrent(payload)) return null;
  return Math.round(Math.min(100, tmdbRating * 10));
}

/** Returns the score out of ten: 73 gives "7.3". */
export const formatScore = (percent: number): string => (percent / 10).toFixed(1);

export interface HeroMetadataOptions {
  readonly seriesEpisodeCount?: number;
  readonly episodesLabel?: string;
  readonly unknownGenreLabel?: string;
}

function formatEpisodeCount({ seriesEpisodeCount = 0, episodesLabel }: HeroMetadataOptions): string {
  const word = episodesLabel?.trim() || 'Episodes';
  return seriesEpisodeCount >= 1 ? `${Math.floor(seriesEpisodeCount)} ${word}` : word;
}

function formatLength(runtimeMinutes: number, mediaSeconds: number): string {
  if (!(runtimeMinutes > 0)) return mediaSeconds > 0 ? formatPlaybackClockSimple(mediaSeconds) : unknownTime;
  const hours = Math.floor(runtimeMinutes / 60);
  const minutes = `${Math.floor(runtimeMinutes) % 60}m`;
  return hours > 0 ? `${hours}h ${minutes}` : minutes;
}

/**
 * Returns the year, the genres, and the film's length or the series' number of episodes. Without known
 * genres, `unknownGenreLabel` takes their place.
 */
export function resolveHeroMetadata(
  item: CatalogItem,
  episode: Asset | null,
  locale: string,
  options: HeroMetadataOptions = {},
): string[] {
  const payload = readMatchedTmdbPayloadFromMetadataBlob(item.metadataBlob, locale);
  const film = isSeriesRecord(item) ? null : item;
  return [
    String(payload?.tmdbReleaseYear || episode?.year || film?.year || '----'),
    payload?.tmdbGenres.slice(0, 2).join(', ') || (options.unknownGenreLabel?.trim() ?? ''),
    film
      ? formatLength(payload?.tmdbRuntimeMinutes ?? 0, episode?.mediaLength || film.mediaLength)
      : formatEpisodeCount(options),
  ].filter(Boolean);
}
