import type { ContentType } from '@qelvo/library';

/*
 * An M3U list doesn't say whether an entry is a channel, a film or an episode. This is guessed from words
 * such as "S01E02", "TV Shows" or "/movie/" in the entry's title, group and URL. The ending ".mp4" isn't
 * used, because the URLs of some channels have it too.
 */

const episodeNumber = /\b(?:s\d{1,2}\s*e\d{1,3}|(?!24x7\b)\d{1,2}x\d{1,3})\b/i;
const seriesWords = /\b(?:series|serial|season|episodes?|tv show|shows)\b/i;
const movieWords = /\b(?:movies?|vod|films?|cinema)\b/i;
const movieExtension = /\.(?:mkv|avi|mov|m4v|mpd)(?:\?|$)/i;

/**
 * Xtream servers put "/live/" into the URLs of channels. So a channel named "Corvo Cinema" isn't taken for a
 * film.
 */
const livePath = /^[^?#]*\/live\//i;
/**
 * Xtream servers also have a shorter form of URL, "http://host/user/password/12345", but only for channels.
 */
const shortLivePath =
  /^\w+:\/\/[^/]+\/(?!(?:movies?|vod|series)\/)[^/?]+\/[^/?]+\/\d+(?:\.ts|\.m3u8)?(?:\?|$)/i;

export const classifyM3uEntry = (title: string, group: string, url: string): ContentType => {
  if (livePath.test(url) || shortLivePath.test(url)) return 'live';
  const text = `${title} ${group} ${url}`;
  if (episodeNumber.test(title) || seriesWords.test(text)) return 'serie';
  return movieWords.test(text) || movieExtension.test(url) ? 'movie' : 'live';
};

export interface SeriesDescriptor {
  readonly seriesTitle: string;
  readonly season: number;
  readonly episodeNumber: number | null;
  readonly episodeTitle: string;
}

// The separators before the season are tried only from the first, and `.` matches line separators too.
// Otherwise a title with thousands of separators or episodes would take seconds.
const descriptorPatterns = [
  /^(.*?)(?<![\s._-])[\s._-]+s(\d{1,2})[\s._-]*e(\d{1,3})(?:[\s._-]+(.*))?$/is,
  /^(.*?)(?<![\s._-])[\s._-]+(?!24x7\b)(\d{1,2})x(\d{1,3})(?:[\s._-]+(.*))?$/is,
];

/** Reads series, season and episode from titles such as "Show.Name.S02E05.The.Trip" or "Show Name 2x05". */
export const extractSeriesDescriptor = (entryTitle: string): SeriesDescriptor => {
  const title = entryTitle.trim();
  for (const pattern of descriptorPatterns) {
    const match = pattern.exec(title);
    if (!match) continue;
    const [, series = '', season, episode, suffix = ''] = match;
    return {
      // A title such as "- S01E02" names no series. Then the whole title becomes the series' name, because a
      // series without a name couldn't be found.
      seriesTitle: cleanTitle(series) || series.trim() || title,
      season: Number(season),
      episodeNumber: Number(episode),
      episodeTitle: cleanTitle(suffix) || title,
    };
  }
  return { seriesTitle: title, season: 1, episodeNumber: null, episodeTitle: title };
};

const cleanTitle = (text: string): string => text.replace(/[\s._]+/g, ' ').trim();
