import { buildStableNumericId } from '@qelvo/common';
import type { Asset, ContentType, Playlist, Series } from '@qelvo/library';
import type { M3uEntry } from './parser';

/*
 * These functions list every field of a record. Merging smaller objects with `...` would take ten times as
 * long for 200,000 records.
 */

export const buildM3uPlaylist = (
  id: string,
  name: string,
  type: ContentType,
  sort: number,
  providerId: string,
): Playlist => ({
  id,
  xtreamId: buildStableNumericId(`${providerId}::${type}::${name}`),
  name,
  description: '',
  iconUrl: '',
  isSystemIcon: false,
  isProtected: false,
  type,
  sort,
  providerId,
});

export const buildM3uSeries = (
  id: string,
  name: string,
  iconUrl: string,
  sort: number,
  playlist: Playlist,
): Series => ({
  id,
  xtreamId: buildStableNumericId(id),
  name,
  description: playlist.name,
  iconUrl,
  isProtected: false,
  sort,
  tmdbId: null,
  tmdbRating: null,
  tmdbOverview: '',
  metadataBlob: null,
  addedAt: null,
  currentEpisodeId: null,
  playlistId: playlist.id,
  providerId: playlist.providerId,
  sourceSeriesId: null,
  sourceProviderId: null,
});

/** The fields that are filled in one way for an episode, and in another for a channel or a film. */
type OwnFields = Pick<Asset, 'id' | 'xtreamId' | 'name' | 'iconUrl' | 'sort' | 'season' | 'seriesId'>;

export const buildM3uAsset = (
  { url, title, xmltvId, routeType }: M3uEntry,
  playlist: Playlist,
  allowedFormats: readonly string[],
  own: OwnFields,
): Asset => ({
  id: own.id,
  xtreamId: own.xtreamId,
  name: own.name,
  url,
  allowedFormats,
  year: resolveTitleYear(title),
  iconUrl: own.iconUrl,
  sort: own.sort,
  xmltvChannelId: xmltvId,
  isProtected: false,
  type: routeType,
  tmdbId: null,
  tmdbRating: null,
  tmdbOverview: '',
  metadataBlob: null,
  playerPosition: 0,
  mediaLength: 0,
  season: own.season,
  addedAt: null,
  isDefaultVlc: false,
  hasCatchup: false,
  catchupDuration: 0,
  seriesId: own.seriesId,
  playlistId: playlist.id,
  providerId: playlist.providerId,
  playbackSourceAssetId: null,
});

const resolveTitleYear = (title: string): number | null => {
  const year = /\b(?:19|20)\d{2}\b/.exec(title);
  return year && Number(year[0]);
};
