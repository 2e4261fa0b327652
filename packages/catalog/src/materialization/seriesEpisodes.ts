import type { Asset, Provider, Series } from '@qelvo/library';
import type { MaterializationContext } from './context';

type PlacedSeries = Pick<Series, 'id' | 'playlistId'>;

/** Assigns the episodes to the series that was requested, whatever series the provider names. */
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

/** Fetches the episodes of a series when it is first opened. Later they are read from the library. */
export const createSeriesEpisodes = ({ database, markers, resolveBrowser }: MaterializationContext) => {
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
    // Store new episodes first: if the app ends in between, there are too many episodes rather than none.
    if (episodes.length > 0) await libraryStore.upsertEpisodes(episodes);
    const nextIds = new Set(episodes.map(({ id }) => id));
    await assets.removeMany(stored.map(({ id }) => id).filter((id) => !nextIds.has(id)));
    await markers.set(markers.seriesEpisodes(providerId, series.id));
    return [...episodes];
  };

  const importEpisodes = async (provider: Provider, series: Series) =>
    replaceSeriesEpisodes(provider.id, series, await fetchRemoteSeriesEpisodes(provider, series));

  return {
    /** Fetches the episodes and returns them as the library would store them, but doesn't store them. */
    fetchRemoteSeriesEpisodes,

    async ensureSeriesEpisodes(provider: Provider, series: Series): Promise<Asset[]> {
      const stored = await assets.listEpisodesBySeries(series.id);
      if (stored.length > 0) return stored;
      if (await markers.isSet(markers.seriesEpisodes(provider.id, series.id))) return [];
      return importEpisodes(provider, series);
    },

    async refreshSeriesEpisodes(provider: Provider, series: Series): Promise<Asset[]> {
      // An M3U text is cached, so it must be downloaded again to get new episodes.
      if (!provider.isXtream) await resolveBrowser(provider).clearCache({ providerId: provider.id });
      return importEpisodes(provider, series);
    },

    /** Updates the episodes of all series that have been opened. */
    async renewStoredEpisodes(provider: Provider): Promise<void> {
      for (const id of await markers.listSeriesWithEpisodes(provider.id)) {
        const series = await database.series.getById(id);
        // The list also has copies of series in the user's own playlists. These aren't updated here.
        if (series?.providerId === provider.id && !series.sourceSeriesId)
          await importEpisodes(provider, series);
      }
    },

    replaceSeriesEpisodes,

    getSeriesEpisodesBatch: (series: Pick<Series, 'id'>, offset: number, limit: number): Promise<Asset[]> =>
      assets.listEpisodesBySeries(series.id, { offset, limit }),
  };
};
