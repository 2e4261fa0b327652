import type { Asset, Provider } from '@qelvo/library';
import type { SeriesReference } from '../contracts';
import { buildRemoteEpisodeId, buildRemoteSeriesId } from '../foundations/identifiers';
import { asRecord, resolveLossyInt } from '../foundations/values';
import { createXtreamAddresses } from './addresses';
import { firstText, resolveMovieExtension, resolveXtreamAddedAt } from './records';

/** Returns the episodes in an answer to "get_series_info", in season and episode order. */
export const buildXtreamEpisodes = (
  answer: unknown,
  provider: Provider,
  series: SeriesReference,
): Asset[] => {
  const addresses = createXtreamAddresses(provider);
  const plainSeriesId = buildRemoteSeriesId(provider.id, series.xtreamId);
  const seriesId = series.id || plainSeriesId;
  // A series in several categories has a record in each, and each record has episodes of its own.
  const idEnding = seriesId.startsWith(`${plainSeriesId}:`) ? seriesId.slice(plainSeriesId.length) : '';
  const episodes = readEpisodes(answer).filter((episode) => episode.id !== 0);

  return episodes.map((episode, index) => ({
    id: buildRemoteEpisodeId(provider.id, series.xtreamId, episode.id) + idEnding,
    xtreamId: episode.id,
    name: episode.title.trim() || `${series.name ?? ''} S${episode.season} E${episode.number}`.trim(),
    url: addresses.episode(episode.id, episode.extension),
    allowedFormats: [],
    year: null,
    iconUrl: episode.cover,
    sort: episode.number || index + 1,
    xmltvChannelId: null,
    isProtected: false,
    type: 'serie',
    tmdbId: 0,
    tmdbRating: 0,
    tmdbOverview: episode.plot,
    metadataBlob: null,
    playerPosition: 0,
    mediaLength: 0,
    season: episode.season,
    addedAt: episode.addedAt,
    isDefaultVlc: false,
    hasCatchup: false,
    catchupDuration: 0,
    seriesId,
    playlistId: series.playlistId ?? null,
    providerId: provider.id,
    playbackSourceAssetId: null,
  }));
};

/**
 * Most servers send an object with a list of episodes for each season's number. Others send a list of such
 * lists, or one flat list of episodes.
 */
const readEpisodes = (answer: unknown) => {
  const { episodes } = asRecord(answer);
  const seasons = Array.isArray(episodes) ? episodes : asRecord(episodes);
  return Object.entries(seasons)
    .flatMap(([key, value]) =>
      Array.isArray(value) ? value.map((episode) => readEpisode(episode, key)) : readEpisode(value, ''),
    )
    .sort((a, b) => a.season - b.season || a.number - b.number || a.id - b.id);
};

const readEpisode = (value: unknown, seasonKey: string) => {
  const episode = asRecord(value);
  const info = asRecord(episode.info);
  return {
    id: resolveLossyInt(episode.id),
    season: resolveLossyInt(episode.season) || resolveLossyInt(seasonKey),
    number: resolveLossyInt(episode.episode_num),
    extension: resolveMovieExtension(episode.container_extension),
    title: firstText(episode.title, episode.name, info.title),
    plot: firstText(episode.plot, info.plot),
    cover: firstText(episode.cover_big, episode.movie_image, info.movie_image),
    addedAt: resolveXtreamAddedAt(episode.added),
  };
};
