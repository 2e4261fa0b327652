import type {
  AssetCollection,
  GuideCollection,
  LibraryDatabase,
  LibraryPageOptions,
  LibrarySortOption,
  LibraryStore,
  PlaylistCollection,
  ProviderCollection,
  SeriesCollection,
} from '../database';
import { applyPagination, matchesContainsQuery } from '../filtering';
import { comparePositions, compareStrings, resolveSortableAddedAt, sortEpisodes } from '../ordering';
import { type Asset, createEmptyLibrarySnapshot, type Playlist, type Series } from '../records';
import { defaultStorageOptions } from './keys';
import { createLibraryState, type KeyValueLibraryOptions, type LibraryState } from './state';

interface Identified {
  readonly id: string;
}

const findById = <T extends Identified>(items: readonly T[], id: string): T | null =>
  items.find((item) => item.id === id) ?? null;

const withoutId = <T extends Identified>(items: readonly T[], id: string): T[] =>
  items.filter((item) => item.id !== id);

/** Stored records keep their places; new ones follow. */
export const upsertById = <T extends Identified>(stored: readonly T[], given: readonly T[]): T[] => [
  ...new Map([...stored, ...given].map((record) => [record.id, record])).values(),
];

/** This layout takes the query for playlist items and searches as it was typed, blanks included. */
const containsAsTyped = (item: { readonly name?: string }, query = ''): boolean =>
  (item.name ?? '').toLowerCase().includes(query.toLowerCase());

/** Items without a time come last, whichever way the others run. */
function compareAdded(left: Asset | Series, right: Asset | Series, direction: 1 | -1): number {
  const leftAdded = resolveSortableAddedAt(left.addedAt);
  const rightAdded = resolveSortableAddedAt(right.addedAt);
  if (leftAdded === null || rightAdded === null)
    return Number(leftAdded === null) - Number(rightAdded === null);
  return (leftAdded - rightAdded) * direction;
}

export function sortPlaylistItemsForQuery<T extends Asset | Series>(
  items: readonly T[],
  sortOption?: LibrarySortOption | null,
): T[] {
  const compare = (left: T, right: T): number => {
    switch (sortOption) {
      case 'name-asc':
        return compareStrings(left.name ?? '', right.name ?? '');
      case 'name-desc':
        return compareStrings(right.name ?? '', left.name ?? '');
      case 'added-asc':
        return compareAdded(left, right, 1);
      case 'added-desc':
        return compareAdded(left, right, -1);
      default:
        return 0;
    }
  };
  return items.toSorted((left, right) => compare(left, right) || comparePositions(left, right));
}

function listItemsOfPlaylist<T extends Asset | Series>(
  items: readonly T[],
  playlistId: string,
  options?: LibraryPageOptions,
): T[] {
  const matches = items.filter(
    (item) => item.playlistId === playlistId && containsAsTyped(item, options?.query),
  );
  return applyPagination(sortPlaylistItemsForQuery(matches, options?.sortOption), options);
}

function createProviderCollection({ withCollection, withMutableState }: LibraryState): ProviderCollection {
  const upsertMany: ProviderCollection['upsertMany'] = (given) =>
    withMutableState((state) => ({ ...state, providers: upsertById(state.providers, given) }));
  return {
    list: () => withCollection('providers', (providers) => [...providers]),
    getById: (id) => withCollection('providers', (providers) => findById(providers, id)),
    getActive: () =>
      withCollection('providers', (providers) => providers.find(({ isActive }) => isActive) ?? null),
    count: () => withCollection('providers', (providers) => providers.length),
    upsert: (provider) => upsertMany([provider]),
    upsertMany,
    remove: (id) => withMutableState((state) => ({ ...state, providers: withoutId(state.providers, id) })),
    setActive: (id) =>
      withMutableState((state) => ({
        ...state,
        providers: state.providers.map((provider) => ({ ...provider, isActive: provider.id === id })),
      })),
  };
}

function createPlaylistCollection({ withCollection, withMutableState }: LibraryState): PlaylistCollection {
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
    countFavorites: async (type, options) => (await listFavorites(type, { query: options?.query })).length,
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

function createAssetCollection(state: LibraryState): AssetCollection {
  const { withCollection, withMutableCollection, withMutableState } = state;
  const upsertMany: AssetCollection['upsertMany'] = (given) =>
    withMutableCollection('assets', (assets) => upsertById(assets, given));
  return {
    getById: (id) => withCollection('assets', (assets) => findById(assets, id)),
    listByPlaylist: (playlistId, options) =>
      withCollection('assets', (assets) => listItemsOfPlaylist(assets, playlistId, options)),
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

function createSeriesCollection(state: LibraryState): SeriesCollection {
  const { withCollection, withMutableCollection, withMutableState } = state;
  const upsertMany: SeriesCollection['upsertMany'] = (given) =>
    withMutableCollection('series', (series) => upsertById(series, given));
  return {
    list: (options) => withCollection('series', (series) => applyPagination(series, options)),
    getById: (id) => withCollection('series', (series) => findById(series, id)),
    getByPlaylistAndSourceSeriesId: (playlistId, sourceSeriesId) =>
      withCollection('series', (series) => {
        const [found, another] = series.filter(
          (each) => each.playlistId === playlistId && each.sourceSeriesId === sourceSeriesId,
        );
        return found && !another ? found : null;
      }),
    listByPlaylist: (playlistId, options) =>
      withCollection('series', (series) => listItemsOfPlaylist(series, playlistId, options)),
    countByPlaylist: (playlistId, options) =>
      withCollection(
        'series',
        (series) => listItemsOfPlaylist(series, playlistId, { query: options?.query }).length,
      ),
    upsert: (series) => upsertMany([series]),
    upsertMany,
    remove: (id) => withMutableState((current) => ({ ...current, series: withoutId(current.series, id) })),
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

function createGuideCollection({ withCollection, withMutableState }: LibraryState): GuideCollection {
  const replaceForChannel: GuideCollection['replaceForChannel'] = (channelId, entries) =>
    withMutableState((state) => ({
      ...state,
      guides: [...state.guides.filter((entry) => entry.channelId !== channelId), ...entries],
    }));
  return {
    listByChannel: (channelId) =>
      withCollection('guides', (entries) => entries.filter((entry) => entry.channelId === channelId)),
    replaceForChannel,
    removeByChannel: (channelId) => replaceForChannel(channelId, []),
  };
}

function createLibraryStore(
  { withMutableCollection, withMutableState }: LibraryState,
  {
    providers,
    playlists,
    assets,
    series,
  }: Pick<LibraryDatabase, 'providers' | 'playlists' | 'assets' | 'series'>,
): LibraryStore {
  return {
    activateProvider: providers.setActive,
    upsertPlaylists: playlists.upsertMany,
    upsertAssets: assets.upsertMany,
    upsertSeries: series.upsertMany,
    upsertEpisodes: assets.upsertMany,
    deleteAssetsForPlaylist: assets.deleteForPlaylist,
    deleteSeriesForPlaylist: series.deleteForPlaylist,

    clearProviderData(providerId) {
      const isKept = (item: { readonly providerId: string | null }) => item.providerId !== providerId;
      return withMutableState((state) => ({
        ...state,
        playlists: state.playlists.filter(isKept),
        assets: state.assets.filter(isKept),
        series: state.series.filter(isKept),
      }));
    },
    replaceAssetsForPlaylist: (playlistId, type, given) =>
      withMutableCollection('assets', (stored) =>
        upsertById(
          stored.filter((asset) => asset.playlistId !== playlistId || asset.type !== type),
          given,
        ),
      ),
    replaceSeriesForPlaylist: (playlistId, given) =>
      withMutableCollection('series', (stored) =>
        upsertById(
          stored.filter((each) => each.playlistId !== playlistId),
          given,
        ),
      ),
    replaceAssetsForProviderAndType: (providerId, type, given) =>
      withMutableCollection('assets', (stored) =>
        upsertById(
          stored.filter((asset) => asset.providerId !== providerId || asset.type !== type),
          given,
        ),
      ),
    async replaceSeriesForProvider(providerId, given) {
      const kept = new Set(given.map(({ id }) => id));
      let removed: string[] = [];
      await withMutableState((state) => {
        removed = state.series
          .filter((each) => each.providerId === providerId && !kept.has(each.id))
          .map(({ id }) => id);
        const gone = new Set<string | null>(removed);
        return {
          ...state,
          series: upsertById(
            state.series.filter((each) => each.providerId !== providerId),
            given,
          ),
          assets: state.assets.filter(
            (asset) => asset.providerId !== providerId || asset.type !== 'serie' || !gone.has(asset.seriesId),
          ),
        };
      });
      return removed;
    },
    deleteEpisodesForSeriesInPlaylist: (playlistId) =>
      withMutableState((state) => {
        const seriesIds = new Set<string | null>(
          state.series.filter((each) => each.playlistId === playlistId).map(({ id }) => id),
        );
        return {
          ...state,
          assets: state.assets.filter((asset) => asset.type !== 'serie' || !seriesIds.has(asset.seriesId)),
        };
      }),
  };
}

/** The library as one text for each collection, for platforms and moments without an object database. */
export function createJsonKeyValueLibraryDatabase(options: KeyValueLibraryOptions): LibraryDatabase {
  const storage = { ...defaultStorageOptions, ...options.storage };
  const state = createLibraryState(options.adapter, storage, options.migrations);
  const collections = {
    providers: createProviderCollection(state),
    playlists: createPlaylistCollection(state),
    assets: createAssetCollection(state),
    series: createSeriesCollection(state),
    guides: createGuideCollection(state),
  };
  return {
    adapter: options.adapter,
    storage,
    ...collections,
    libraryStore: createLibraryStore(state, collections),
    getLayout: async () => 'key-value',
    exportSnapshot: () => state.withState(),
    importSnapshot: (snapshot) => state.withMutableState(() => snapshot ?? createEmptyLibrarySnapshot()),
  };
}
