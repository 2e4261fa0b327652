import type { Asset, GuideEntry } from '@qelvo/library';
import { formatPlaybackClock } from '@qelvo/playback';

/** Shown instead of an unknown time. */
export const unknownTime = '--:--';

/**
 * Returns a label such as "S2 E5". Assets have no episode number, so it is taken from the name, or else from
 * `fallbackNumber`.
 */
export function formatSeasonEpisodeLabel(
  { season, name }: Pick<Asset, 'season' | 'name'>,
  fallbackNumber = 1,
): string {
  const episode = Number(/e(\d{1,3})/i.exec(name)?.[1]) || fallbackNumber;
  return `S${season && season > 0 ? season : 1} E${episode}`;
}

// Created only once, because this is slow, and the format is used for every channel in a list.
const clockFormat = new Intl.DateTimeFormat(undefined, { hour: 'numeric', minute: '2-digit' });

/** Returns the local time of day in the system's format, or `unknownTime` for a value that is no date. */
export function formatGuideTime(value: string | number | Date): string {
  const date = new Date(value);
  return Number.isNaN(date.getTime()) ? unknownTime : clockFormat.format(date);
}

export const formatGuideTimeRange = ({ startAt, stopAt }: Pick<GuideEntry, 'startAt' | 'stopAt'>): string =>
  `${formatGuideTime(startAt)} - ${formatGuideTime(stopAt)}`;

/** Returns a time such as "00:59", "45:00" or "1:30:00". */
export const formatPlaybackClockSimple = (seconds: number): string =>
  formatPlaybackClock(seconds).padStart('00:00'.length, '0');
