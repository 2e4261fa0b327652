import type { Asset, ContentType, Playlist, Provider, Series } from '@qelvo/library';
import { buildRemoteAssetId, buildRemotePlaylistId, buildRemoteSeriesId } from '../foundations/identifiers';
import {
  type JsonRecord,
  parseDateText,
  resolveBooleanishInt,
  resolveLossyInt,
  resolveLossyString,
} from '../foundations/values';
import type { XtreamAddresses } from './addresses';

/** What `buildXtreamAsset` and `buildXtreamSeries` need besides the server's answer. */
export interface XtreamRecordContext {
  readonly provider: Provider;
  readonly addresses: XtreamAddresses;
  readonly liveFormat: string;
  readonly resolvePlaces: (item: JsonRecord) => readonly Place[];
}

/** One of the playlists that an item belongs to. */
export interface Place {
  readonly playlistId: string;
  /** Made by `buildCategoryEnding` for the item's record in this playlist, or empty. */
  readonly idEnding: string;
}

export const buildXtreamPlaylist = (
  category: JsonRecord,
  index: number,
  providerId: string,
  type: ContentType,
): Playlist => {
  const categoryId = resolveLossyInt(category.category_id);
  return {
    id: buildRemotePlaylistId(providerId, type, categoryId),
    xtreamId: categoryId,
    name: resolveLossyString(category.category_name) ?? '',
    description: '',
    iconUrl: '',
    isSystemIcon: false,
    isProtected: false,
    type,
    sort: index + 1,
    providerId,
    itemCount: resolveLossyInt(category.category_count) || resolveLossyInt(category.count),
  };
};

/**
 * Builds the record of a channel or a film. Null when the server sent no id, because the URL can't be built
 * without it.
 */
export const buildXtreamAsset = (
  stream: JsonRecord,
  type: 'live' | 'movie',
  { provider, addresses, liveFormat }: XtreamRecordContext,
  { playlistId, idEnding }: Place,
): Asset | null => {
  const streamId = resolveLossyInt(stream.stream_id);
  if (streamId === 0) return null;
  const extension = type === 'live' ? liveFormat : resolveMovieExtension(stream.container_extension);
  const catchup = resolveXtreamCatchupInfo(stream);
  return {
    id: buildRemoteAssetId(provider.id, type, streamId) + idEnding,
    xtreamId: streamId,
    name: deriveXtreamTitle(stream.title, stream.name),
    url: addresses.stream(type, streamId, extension),
    allowedFormats: type === 'live' ? [...provider.allowedFormats] : [],
    year: resolveLossyInt(stream.year),
    iconUrl: firstText(stream.stream_icon),
    sort: resolveLossyInt(stream.num),
    xmltvChannelId: addresses.guide(streamId),
    isProtected: false,
    type,
    tmdbId: 0,
    tmdbRating: resolveRating(stream.rating),
    tmdbOverview: firstText(stream.plot),
    metadataBlob: null,
    playerPosition: 0,
    mediaLength: 0,
    season: 0,
    addedAt: resolveXtreamAddedAt(stream.added),
    isDefaultVlc: false,
    hasCatchup: catchup.hasCatchup,
    catchupDuration: catchup.catchupHours,
    seriesId: null,
    playlistId,
    providerId: provider.id,
    playbackSourceAssetId: null,
  };
};

export const buildXtreamSeries = (
  item: JsonRecord,
  { provider, addresses }: XtreamRecordContext,
  { playlistId, idEnding }: Place,
): Series => {
  const seriesId = resolveLossyInt(item.series_id);
  return {
    id: buildRemoteSeriesId(provider.id, seriesId) + idEnding,
    xtreamId: seriesId,
    name: deriveXtreamTitle(item.title, item.name),
    description: addresses.seriesInfo(seriesId),
    iconUrl: firstText(item.cover),
    isProtected: false,
    sort: resolveLossyInt(item.num),
    tmdbId: 0,
    tmdbRating: resolveRating(item.rating),
    tmdbOverview: firstText(item.plot),
    metadataBlob: null,
    addedAt: resolveXtreamAddedAt(firstText(...seriesDateFields.map((field) => item[field]))),
    currentEpisodeId: null,
    playlistId,
    providerId: provider.id,
    sourceSeriesId: null,
    sourceProviderId: null,
  };
};

const seriesDateFields = [
  'added',
  'last_modified',
  'last_modified_date',
  'releaseDate',
  'release_date',
  'date_added',
  'created_at',
  'updated_at',
];

/** Returns the first value that is a non-empty text, else "". */
export const firstText = (...values: readonly unknown[]): string => {
  for (const value of values) {
    const text = resolveLossyString(value);
    if (text) return text;
  }
  return '';
};

export const resolveMovieExtension = (value: unknown) => firstText(value) || 'mp4';

export const deriveXtreamTitle = (primary: unknown, secondary: unknown, fallback = 'Untitled'): string =>
  resolveLossyString(primary)?.trim() || resolveLossyString(secondary)?.trim() || fallback;

/** Returns the number that a rating such as "7.5/10" begins with, or 0 if there is none. */
const resolveRating = (value: unknown): number => {
  const rating = Number.parseFloat(resolveLossyString(value) ?? '');
  return Number.isFinite(rating) ? rating : 0;
};

/** Some servers say how long past programmes can be replayed. Others say only that it is possible. */
export const resolveXtreamCatchupInfo = (stream: JsonRecord) => {
  const catchupHours =
    [
      resolveLossyInt(stream.tv_archive_duration),
      resolveLossyInt(stream.catchup_days) * 24,
      resolveLossyInt(stream.timeshift),
    ].find((hours) => hours > 0) ?? 0;
  const hasCatchup =
    catchupHours > 0 ||
    resolveBooleanishInt(stream.catchup) === 1 ||
    resolveLossyString(stream.archive) === '1';
  return { hasCatchup, catchupHours };
};

/**
 * Returns seconds since the epoch, from a number, a text with a number, or a date text. Returns 0 for
 * anything else.
 */
export const resolveXtreamAddedAt = (value: unknown): number => {
  if (typeof value === 'number') return normalizeEpochSeconds(value);
  if (typeof value !== 'string' || value.trim() === '') return 0;
  const number = Number(value);
  return normalizeEpochSeconds(Number.isFinite(number) ? number : parseDateText(value.trim()));
};

/**
 * Returns a time in seconds, even if it was given in milliseconds. Ten digits of seconds reach to the year
 * 2286, so a longer number must be milliseconds.
 */
export const normalizeEpochSeconds = (value: number): number => {
  if (!Number.isFinite(value) || value <= 0) return 0;
  return Math.floor(value > 9_999_999_999 ? value / 1000 : value);
};
