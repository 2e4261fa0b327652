/*
 * Answers the library's calls for providers, playlists, assets, series and guides from the lists
 * that `LibraryState` loads. Each read gets one whole list from `withCollection` and filters it in
 * memory, so a page is cut only after everything was parsed and matched. Writes hand over a
 * function from the old list to the new one: `withMutableState` rewrites all collections,
 * `withMutableCollection` just one. Sorting is left to the state, which does it at each write.
 */
import type {
  AssetCollection,
  GuideCollection,
  LibraryPageOptions,
  PlaylistCollection,
  ProviderCollection,
  SeriesCollection,
} from '../database';
import { applyPagination, matchesContainsQuery } from '../filtering';
import { sortEpisodes } from '../ordering';
import type { Playlist } from '../records';
import {
  containsAsTyped,
  findById,
  listItemsOfPlaylist,
  listNamesakes,
  upsertById,
  withoutId,
  withoutIds,
} from './queries';
import type { LibraryState } from './state';

export function createProviderCollection({
  withCollection,
  withMutableState,
}: LibraryState): ProviderCollection {
  // Merges by id, and a given provider replaces the stored one as a whole, not field by field.
  // With p1 and p2 stored, giving a new p2 and p3 leaves p1, the new p2 and p3. If an id is given
  // twice, the last one counts.
  const upsertMany: ProviderCollection['upsertMany'] = (given) =>
    withMutableState((state) => ({ ...state, providers: upsertById(state.providers, given) }));
  return {
    list: () => withCollection('providers', (providers) => [...providers]),
    getById: (id) => withCollection('providers', (providers) => findById(providers, id)),
    // Takes the first provider marked active in stored order, or null if none is. `upsert` leaves
    // the marks of the other providers alone.
    getActive: () =>
      withCollection('providers', (providers) => providers.find(({ isActive }) => isActive) ?? null),
    count: () => withCollection('providers', (providers) => providers.length),
    upsert: (provider) => upsertMany([provider]),
    upsertMany,
    remove: (id) => withMutableState((state) => ({ ...state, providers: withoutId(state.providers, id) })),
    // Sets the mark on every provider in one write, so the old one is switched off together with
    // the new one's start. An id that isn't stored leaves no provider active.
    setActive: (id) =>
      withMutableState((state) => ({
        ...state,
        providers: state.providers.map((provider) => ({ ...provider, isActive: provider.id === id })),
      })),
  };
}

export function createPlaylistCollection({
  withCollection,
  withMutableState,
}: LibraryState): PlaylistCollection {
  // Applies the query but cuts no page, so the callers that take page options pass the result to
  // `applyPagination` themselves.
  const select = (
    isWanted: (playlist: Playlist) => boolean,
    options?: Pick<LibraryPageOptions, 'query'>,
  ): Promise<Playlist[]> =>
    withCollection('playlists', (playlists) =>
      playlists.filter((playlist) => isWanted(playlist) && matchesContainsQuery(playlist, options?.query)),
    );
  const upsertMany: PlaylistCollection['upsertMany'] = (given) =>
    withMutableState((state) => ({ ...state, playlists: upsertById(state.playlists, given) }));
  const listFavorites: PlaylistCollection['listFavorites'] = async (type, options) =>
    applyPagination(
      await select((playlist) => playlist.isFavorite === true && (!type || playlist.type === type), options),
      options,
    );
  // Missing `types` and an empty list both mean all types.
  const listByProviderAndType: PlaylistCollection['listByProviderAndType'] = async (
    providerId,
    types,
    options,
  ) =>
    applyPagination(
      await select(
        (playlist) => playlist.providerId === providerId && (!types?.length || types.includes(playlist.type)),
        options,
      ),
      options,
    );

  return {
    list: () => select(() => true),
    listFavorites,
    getById: (id) => withCollection('playlists', (playlists) => findById(playlists, id)),
    listByProviderAndType,
    // Passes on just the query, so that page settings in `options` can't shorten the list before
    // it is counted.
    countFavorites: async (type, options) => (await listFavorites(type, { query: options?.query })).length,
    // A missing type stays undefined here. Wrapped in a list, it would count as a filter that no
    // playlist type matches.
    countByProviderAndType: async (providerId, type, options) =>
      (await listByProviderAndType(providerId, type && [type], { query: options?.query })).length,
    upsert: (playlist) => upsertMany([playlist]),
    upsertMany,
    remove: (id) => withMutableState((state) => ({ ...state, playlists: withoutId(state.playlists, id) })),
    search: (query, options) =>
      withCollection('playlists', (playlists) =>
        applyPagination(
          playlists.filter((playlist) => containsAsTyped(playlist, query)),
          options,
        ),
      ),
  };
}

export function createAssetCollection(state: LibraryState): AssetCollection {
  const { withCollection, withMutableCollection, withMutableState } = state;
  const upsertMany: AssetCollection['upsertMany'] = (given) =>
    withMutableCollection('assets', (assets) => upsertById(assets, given));
  return {
    getById: (id) => withCollection('assets', (assets) => findById(assets, id)),
    listByIdPrefix: (prefix) =>
      withCollection('assets', (assets) => assets.filter(({ id }) => id.startsWith(prefix))),
    listByPlaylist: (playlistId, options) =>
      withCollection('assets', (assets) => listItemsOfPlaylist(assets, playlistId, options)),
    listByName: (playlistId, name) =>
      withCollection('assets', (assets) => listNamesakes(assets, playlistId, name)),
    // Sorts before the page is cut; the other way round, each page would be sorted only within
    // itself. The type is tested as well, so an asset of another type with this series id isn't
    // listed.
    listEpisodesBySeries: (seriesId, options) =>
      withCollection('assets', (assets) =>
        applyPagination(
          sortEpisodes(assets.filter((asset) => asset.type === 'serie' && asset.seriesId === seriesId)),
          options,
        ),
      ),
    listByType: (type, options) =>
      withCollection('assets', (assets) =>
        applyPagination(
          assets.filter((asset) => asset.type === type),
          options,
        ),
      ),
    countByPlaylist: (playlistId, type, options) =>
      withCollection(
        'assets',
        (assets) =>
          assets.filter(
            (asset) =>
              asset.playlistId === playlistId &&
              asset.type === type &&
              containsAsTyped(asset, options?.query),
          ).length,
      ),
    upsert: (asset) => upsertMany([asset]),
    upsertMany,
    remove: (id) => withMutableState((current) => ({ ...current, assets: withoutId(current.assets, id) })),
    removeMany: (ids) => withMutableCollection('assets', (assets) => withoutIds(assets, ids)),
    // An asset goes only if both playlist and type match, hence the `||` between the negated
    // tests. Deleting 'live' from a playlist keeps its 'serie' assets and the 'live' assets of
    // other playlists.
    deleteForPlaylist: (playlistId, type) =>
      withMutableState((current) => ({
        ...current,
        assets: current.assets.filter((asset) => asset.playlistId !== playlistId || asset.type !== type),
      })),
    search: (query, options) =>
      withCollection('assets', (assets) =>
        applyPagination(
          assets.filter(
            (asset) => (!options?.type || asset.type === options.type) && containsAsTyped(asset, query),
          ),
          options,
        ),
      ),
  };
}

export function createSeriesCollection(state: LibraryState): SeriesCollection {
  const { withCollection, withMutableCollection, withMutableState } = state;
  const upsertMany: SeriesCollection['upsertMany'] = (given) =>
    withMutableCollection('series', (series) => upsertById(series, given));
  return {
    list: (options) => withCollection('series', (series) => applyPagination(series, options)),
    getById: (id) => withCollection('series', (series) => findById(series, id)),
    listByIdPrefix: (prefix) =>
      withCollection('series', (series) => series.filter(({ id }) => id.startsWith(prefix))),
    getByPlaylistAndSourceSeriesId: (playlistId, sourceSeriesId) =>
      withCollection('series', (series) => {
        // Two results are enough to tell a single match from several. With one match `another` is
        // undefined and the series is returned; with two or more the id is ambiguous, and the
        // caller gets null as if there were none.
        const [found, another] = series.filter(
          (each) => each.playlistId === playlistId && each.sourceSeriesId === sourceSeriesId,
        );
        return found && !another ? found : null;
      }),
    listByPlaylist: (playlistId, options) =>
      withCollection('series', (series) => listItemsOfPlaylist(series, playlistId, options)),
    listByName: (playlistId, name) =>
      withCollection('series', (series) => listNamesakes(series, playlistId, name)),
    countByPlaylist: (playlistId, options) =>
      withCollection(
        'series',
        (series) => listItemsOfPlaylist(series, playlistId, { query: options?.query }).length,
      ),
    upsert: (series) => upsertMany([series]),
    upsertMany,
    remove: (id) => withMutableState((current) => ({ ...current, series: withoutId(current.series, id) })),
    removeMany: (ids) => withMutableCollection('series', (series) => withoutIds(series, ids)),
    // Removes only the series. Their episodes are assets and stay stored.
    deleteForPlaylist: (playlistId) =>
      withMutableState((current) => ({
        ...current,
        series: current.series.filter((series) => series.playlistId !== playlistId),
      })),
    search: (query, options) =>
      withCollection('series', (series) =>
        applyPagination(
          series.filter((each) => containsAsTyped(each, query)),
          options,
        ),
      ),
  };
}

export function createGuideCollection({ withCollection, withMutableState }: LibraryState): GuideCollection {
  // Replaces by channel, not by id: all stored entries of the channel go, then the given ones are
  // added as they are. So the caller has to give entries of this channel, each of them once.
  const replaceForChannel: GuideCollection['replaceForChannel'] = (channelId, entries) =>
    withMutableState((state) => ({
      ...state,
      guides: [...state.guides.filter((entry) => entry.channelId !== channelId), ...entries],
    }));
  return {
    listByChannel: (channelId) =>
      withCollection('guides', (entries) => entries.filter((entry) => entry.channelId === channelId)),
    replaceForChannel,
    // With no entries to add, only the filter is left, which clears the channel.
    removeByChannel: (channelId) => replaceForChannel(channelId, []),
  };
}
