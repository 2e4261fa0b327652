import type { Asset, Provider, Series } from '@qelvo/library';
import type { MaterializationContext } from './context';

type PlacedSeries = Pick<Series, 'id' | 'playlistId'>;

/** Episodes belong to the series they were asked for, whatever the provider filed them under. */
export const normalizeSeriesEpisodes = (
  providerId: string,
  series: PlacedSeries,
  episodes: readonly Asset[],
): Asset[] =>
  episodes.map((episode) => ({
    ...episode,
    seriesId: series.id,
    playlistId: series.playlistId || episode.playlistId || null,
    providerId,
  }));

/** A series' episodes: fetched when it is first opened, then read from the library. */
export const createSeriesEpisodes = ({
  database,
  markers,
  keepLocks,
  resolveBrowser,
}: MaterializationContext) => {
  const { assets, libraryStore } = database;

  const fetchRemoteSeriesEpisodes = async (provider: Provider, series: Series): Promise<Asset[]> =>
    normalizeSeriesEpisodes(
      provider.id,
      series,
      await resolveBrowser(provider).listEpisodesBySeries(provider, series),
    );

  const replaceSeriesEpisodes = async (
    providerId: string,
    series: PlacedSeries,
    episodes: readonly Asset[],
  ): Promise<Asset[]> => {
    const stored = await assets.listEpisodesBySeries(series.id);
    const next = await keepLocks(episodes);
    // The new ones first: cut off in between, the series has too many episodes rather than none.
    if (next.length > 0) await libraryStore.upsertEpisodes(next);
    const nextIds = new Set(next.map(({ id }) => id));
    for (const { id } of stored) {
      if (!nextIds.has(id)) await assets.remove(id);
    }
    await markers.set(markers.seriesEpisodes(providerId, series.id));
    return next;
  };

  return {
    /** The provider's episodes as they would be stored. */
    fetchRemoteSeriesEpisodes,

    async ensureSeriesEpisodes(provider: Provider, series: Series): Promise<Asset[]> {
      const stored = await assets.listEpisodesBySeries(series.id);
      if (stored.length > 0) return stored;
      if (await markers.isSet(markers.seriesEpisodes(provider.id, series.id))) return [];
      return replaceSeriesEpisodes(provider.id, series, await fetchRemoteSeriesEpisodes(provider, series));
    },

    async refreshSeriesEpisodes(provider: Provider, series: Series): Promise<Asset[]> {
      return replaceSeriesEpisodes(provider.id, series, await fetchRemoteSeriesEpisodes(provider, series));
    },

    replaceSeriesEpisodes,

    getSeriesEpisodesBatch: (series: Pick<Series, 'id'>, offset: number, limit: number): Promise<Asset[]> =>
      assets.listEpisodesBySeries(series.id, { offset, limit }),
  };
};
