import { buildXtreamSeriesInfoUrl, type CatalogMaterializationService } from '@qelvo/catalog';
import { parseHttpUrl, warn } from '@qelvo/common';
import {
  type Asset,
  type LibraryDatabase,
  type Provider,
  parseSourceSeriesIdFromFavoriteSeriesId,
  resolveProviderIdFromSeriesIdentifier,
  type Series,
} from '@qelvo/library';

export interface EpisodeSources {
  readonly library: Pick<LibraryDatabase, 'providers' | 'series' | 'assets'>;
  readonly catalog: Pick<
    CatalogMaterializationService,
    'ensureSeriesEpisodes' | 'refreshSeriesEpisodes' | 'fetchRemoteSeriesEpisodes' | 'replaceSeriesEpisodes'
  >;
}

export interface EpisodesRequest {
  readonly series: Series;
  /** If the series names no provider, the first of these that exists is asked. */
  readonly fallbackProviderIds: readonly (string | null | undefined)[];
  /** True if the provider must be asked even when the library holds episodes. */
  readonly isRefresh: boolean;
}

const buildFavoriteSeriesEpisodeId = (copyId: string, episodeId: string) =>
  `fav:episode:${copyId}::${episodeId}`;

/**
 * A series in a favourite playlist is a copy. Returns the id of the original series, or null for any other
 * series.
 */
function resolveSourceSeriesId({ id, providerId, sourceSeriesId }: Series): string | null {
  const parsed = parseSourceSeriesIdFromFavoriteSeriesId(id);
  if (providerId && !parsed) return null;
  return (sourceSeriesId !== id && sourceSeriesId) || parsed;
}

/**
 * Returns null if no provider is found. If the series names its provider, no other is asked, because another
 * provider may use the same `xtreamId` for another series.
 */
async function findProvider(
  { library: { providers } }: EpisodeSources,
  ownProviderId: string | null,
  { series, fallbackProviderIds }: EpisodesRequest,
) {
  // A panel's series has the URL of its episodes as its description. By this URL, the provider is found even
  // if it was deleted and added again, and so has another id.
  const url = parseHttpUrl(series.description)?.href;
  for (const id of new Set(ownProviderId || url ? [ownProviderId] : fallbackProviderIds)) {
    const provider = id && (await providers.getById(id));
    if (provider) return provider;
  }
  const isOwner = (provider: Provider) =>
    provider.isXtream && parseHttpUrl(buildXtreamSeriesInfoUrl(provider, series.xtreamId))?.href === url;
  return (url && (await providers.list()).find(isOwner)) || null;
}

async function loadOwnEpisodes({ catalog }: EpisodeSources, provider: Provider, request: EpisodesRequest) {
  if (request.isRefresh) return catalog.refreshSeriesEpisodes(provider, request.series);
  const episodes = await catalog.ensureSeriesEpisodes(provider, request.series);
  if (episodes.length > 0) return episodes;
  // The library has no episodes of this series, but the provider may have some by now.
  return catalog.refreshSeriesEpisodes(provider, request.series).catch((error: unknown) => {
    warn('[browse] episodes not fetched', error);
    return [];
  });
}

/**
 * Fetches the episodes of the original series `sourceId` and stores them for its copy, with new ids. Returns
 * null if there are none.
 */
async function remapEpisodes(sources: EpisodeSources, provider: Provider, copy: Series, sourceId: string) {
  const source = (await sources.library.series.getById(sourceId)) ?? {
    ...copy,
    id: sourceId,
    providerId: provider.id,
    sourceSeriesId: sourceId,
    sourceProviderId: provider.id,
  };
  const episodes = (await sources.catalog.fetchRemoteSeriesEpisodes(provider, source)).map((episode) => ({
    ...episode,
    id: buildFavoriteSeriesEpisodeId(copy.id, episode.id),
    seriesId: copy.id,
    playlistId: copy.playlistId ?? episode.playlistId,
    providerId: copy.providerId,
    playbackSourceAssetId: episode.playbackSourceAssetId ?? episode.id,
  }));
  return episodes.length > 0 ? sources.catalog.replaceSeriesEpisodes(provider.id, copy, episodes) : null;
}

/**
 * Loads the episodes of a series that is a copy of the series `sourceId`. Doesn't use `ensureSeriesEpisodes`,
 * which would take the episodes away from the original series.
 */
async function loadCopyEpisodes(sources: EpisodeSources, request: EpisodesRequest, sourceId: string) {
  const { series, isRefresh } = request;
  const stored = await sources.library.assets.listEpisodesBySeries(series.id);
  const remapPrefix = buildFavoriteSeriesEpisodeId(series.id, '');
  // `remapEpisodes` stores all episodes, with this prefix in their ids. If there are other ids, episodes may
  // be missing.
  const isWhole = stored.length > 0 && stored.every(({ id }) => id.startsWith(remapPrefix));
  if (isWhole && !isRefresh) return stored;

  const provider = await findProvider(
    sources,
    series.sourceProviderId || resolveProviderIdFromSeriesIdentifier(sourceId) || series.providerId,
    request,
  );
  try {
    return (provider && (await remapEpisodes(sources, provider, series, sourceId))) ?? stored;
  } catch (error) {
    if (isRefresh || stored.length === 0) throw error;
    warn('[browse] episodes not fetched', error);
    return stored;
  }
}

/** Returns the episodes of a series from the library, or from its provider if the library has none. */
export async function loadSeriesEpisodes(
  sources: EpisodeSources,
  request: EpisodesRequest,
): Promise<Asset[]> {
  const { series } = request;
  const sourceId = resolveSourceSeriesId(series);
  if (sourceId) return loadCopyEpisodes(sources, request, sourceId);

  const provider = await findProvider(
    sources,
    series.providerId || series.sourceProviderId || resolveProviderIdFromSeriesIdentifier(series.id),
    request,
  );
  return provider ? loadOwnEpisodes(sources, provider, request) : [];
}
