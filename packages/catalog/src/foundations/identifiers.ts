import { buildStableNumericId } from '@qelvo/common';
import type { ContentType } from '@qelvo/library';

/*
 * The library stores a provider's records under the ids that these functions build. Never change the form of
 * an id: the same content must get the same id at every import.
 */

export const buildRemotePlaylistId = (providerId: string, type: ContentType, categoryId: number) =>
  `xtream:${providerId}:${type}:playlist:${categoryId}`;

/** Returns the id of the playlist for items whose category isn't in the server's list of categories. */
export const buildProviderWidePlaylistId = (providerId: string, type: ContentType) =>
  `xtream:${providerId}:${type}:provider-wide`;

export const buildRemoteAssetId = (providerId: string, type: 'live' | 'movie', streamId: number) =>
  `xtream:${providerId}:${type}:asset:${streamId}`;

export const buildRemoteSeriesId = (providerId: string, seriesId: number) =>
  `xtream:${providerId}:serie:series:${seriesId}`;

/**
 * An Xtream server lists a title once, even if the title is in several categories. The library has a record of
 * the title for each category. While the title is in only one, the record has the plain id. Otherwise the id of
 * each record has this ending. So an id doesn't depend on the order in which the server names the categories.
 */
export const buildCategoryEnding = (categoryId: number) => `:${categoryId}`;

/**
 * Returns the server's number of an Xtream series from its id, or from the id of its copy in a favourite
 * playlist. Null for every other id.
 */
export function parseRemoteSeriesNumber(id: string): number | null {
  const digits = /xtream:[^:]+:serie:series:(\d+)/.exec(id)?.[1];
  return digits ? Number(digits) : null;
}

export const buildRemoteEpisodeId = (providerId: string, seriesId: number, episodeId: number) =>
  `xtream:${providerId}:serie:${seriesId}:episode:${episodeId}`;

export const buildPlaylistId = (providerId: string, type: ContentType, name: string) =>
  `m3u:${providerId}:${type}:playlist:${buildStableNumericId(`${type}::${name}`)}`;

export const buildAssetId = (providerId: string, type: ContentType, title: string, url: string) =>
  `m3u:${providerId}:${type}:asset:${buildStableNumericId(`${title}::${url}`)}`;

export const buildSeriesId = (providerId: string, playlistId: string, title: string) =>
  `m3u:${providerId}:serie:series:${buildStableNumericId(`${playlistId}::${title}`)}`;

export const buildEpisodeId = (providerId: string, seriesId: string, title: string, url: string) =>
  `m3u:${providerId}:serie:${buildStableNumericId(`${seriesId}::${title}::${url}`)}:episode`;
