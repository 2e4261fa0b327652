import type {
  AssetCollection,
  GuideCollection,
  LibraryPageOptions,
  LibrarySortOption,
  PlaylistCollection,
  ProviderCollection,
  SeriesCollection,
} from '../database';
import { applyPagination, matchesContainsQuery } from '../filtering';
import { requestToPromise } from '../indexedDb';
import { sortEpisodes, sortPlaylists } from '../ordering';
import type { ContentType } from '../records';
import {
  createActiveRange,
  createChannelRange,
  createFavoriteSortRange,
  createFavoriteTypeSortRange,
  createNamesakesRange,
  createPlaylistAddedRange,
  createPlaylistNameRange,
  createPlaylistSortRange,
  createPlaylistSourceSeriesRange,
  createPlaylistTypeRange,
  createProviderSortRange,
  createProviderTypeRange,
  createSeriesEpisodesRange,
  createTypeSortRange,
} from './ranges';
import { readAllByStore } from './reads';
import { createRecordStore, type LibraryConnection } from './recordStore';
import {
  fromAssetRow,
  fromGuideRow,
  fromPlaylistRow,
  fromProviderRow,
  fromSeriesRow,
  type ProviderRow,
  toAssetRow,
  toGuideRow,
  toPlaylistRow,
  toProviderRow,
  toSeriesRow,
} from './rows';
import { bulkPutRows, deleteByIndex } from './writes';

const playlistSortIndexes = {
  'name-asc': 'by-playlist-name',
  'name-desc': 'by-playlist-name-desc',
  'added-asc': 'by-playlist-added',
  'added-desc': 'by-playlist-added-desc',
} as const;

const resolvePlaylistSortIndexName = (option?: LibrarySortOption | null) =>
  option ? playlistSortIndexes[option] : 'by-playlist-sort';

function createPlaylistItemsRange(playlistId: string, option?: LibrarySortOption | null): IDBKeyRange {
  if (!option) return createPlaylistSortRange(playlistId);
  return option === 'name-asc' || option === 'name-desc'
    ? createPlaylistNameRange(playlistId, option === 'name-desc')
    : createPlaylistAddedRange(playlistId);
}

/** Keeps only the paging options. The operations that use this function don't search by name. */
const pagingOf = (options?: LibraryPageOptions) => ({ offset: options?.offset, limit: options?.limit });

export function createProviderCollection(connection: LibraryConnection): ProviderCollection {
  const records = createRecordStore(connection, 'providers', {
    toRow: toProviderRow,
    fromRow: fromProviderRow,
  });
  return {
    ...records.basics,
    list: () => records.readPage('by-name'),
    getActive: async () =>
      (await records.readPage('by-active', createActiveRange(), { limit: 1 }))[0] ?? null,
    count: () => records.read((store) => requestToPromise(store.count())),
    setActive: (providerId) =>
      records.write(async (store) => {
        const changed = (await readAllByStore<ProviderRow>(store))
          .map((row) => ({ row, isActive: row.id === providerId }))
          .filter(({ row, isActive }) => row.isActive !== isActive)
          .map(({ row, isActive }) => ({ ...fromProviderRow(row), isActive }));
        await bulkPutRows(store, changed, toProviderRow);
      }),
  };
}

export function createPlaylistCollection(connection: LibraryConnection): PlaylistCollection {
  const records = createRecordStore(connection, 'playlists', {
    toRow: toPlaylistRow,
    fromRow: fromPlaylistRow,
  });
  const listByType = (providerId: string | null, type: ContentType, options?: LibraryPageOptions) =>
    records.readPage('by-provider-type-sort', createProviderTypeRange(providerId, type), options);

  return {
    ...records.basics,
    list: () => records.readPage('by-sort'),
    listFavorites: (type, options) =>
      type
        ? records.readPage('by-favorite-type-sort', createFavoriteTypeSortRange(type), options)
        : records.readPage('by-favorite-sort', createFavoriteSortRange(), options),
    async listByProviderAndType(providerId, types, options) {
      const [type, ...otherTypes] = types ?? [];
      if (!type) return records.readPage('by-provider-sort', createProviderSortRange(providerId), options);
      if (otherTypes.length === 0) return listByType(providerId, type, options);
      const lists = await Promise.all([type, ...otherTypes].map((each) => listByType(providerId, each)));
      const matches = lists.flat().filter((playlist) => matchesContainsQuery(playlist, options?.query));
      return applyPagination(sortPlaylists(matches), options);
    },
    countFavorites: (type, options) =>
      type
        ? records.count('by-favorite-type-sort', createFavoriteTypeSortRange(type), options)
        : records.count('by-favorite-sort', createFavoriteSortRange(), options),
    countByProviderAndType: (providerId, type, options) =>
      type
        ? records.count('by-provider-type-sort', createProviderTypeRange(providerId, type), options)
        : records.count('by-provider-sort', createProviderSortRange(providerId), options),
    search: (query, options) => records.readPage('by-sort', undefined, { ...options, query }),
  };
}

export function createAssetCollection(connection: LibraryConnection): AssetCollection {
  const records = createRecordStore(connection, 'assets', { toRow: toAssetRow, fromRow: fromAssetRow });
  return {
    ...records.basics,
    removeMany: records.removeMany,
    listByIdPrefix: records.listByIdPrefix,
    listByPlaylist: (playlistId, options) =>
      records.readPage(
        resolvePlaylistSortIndexName(options?.sortOption),
        createPlaylistItemsRange(playlistId, options?.sortOption),
        options,
      ),
    listByName: (playlistId, name) =>
      records.readPage('by-playlist-name', createNamesakesRange(playlistId, name)),
    async listEpisodesBySeries(seriesId, options) {
      const range = createSeriesEpisodesRange(seriesId);
      // Episodes without a season count as season 0, but the index puts them before season 0. So all are
      // sorted again.
      return applyPagination(
        sortEpisodes(await records.readPage('by-series-type-season-sort', range)),
        options,
      );
    },
    listByType: (type, options) =>
      records.readPage('by-type-sort', createTypeSortRange(type), pagingOf(options)),
    countByPlaylist: (playlistId, type, options) =>
      records.count('by-playlist-type', createPlaylistTypeRange(playlistId, type), options),
    deleteForPlaylist: (playlistId, type) =>
      records.deleteRange('by-playlist-type', createPlaylistTypeRange(playlistId, type)),
    search: (query, options) =>
      options?.type
        ? records.readPage('by-type-sort', createTypeSortRange(options.type), { ...options, query })
        : records.readPage('by-sort', undefined, { ...options, query }),
  };
}

export function createSeriesCollection(connection: LibraryConnection): SeriesCollection {
  const records = createRecordStore(connection, 'series', { toRow: toSeriesRow, fromRow: fromSeriesRow });
  return {
    ...records.basics,
    removeMany: records.removeMany,
    listByIdPrefix: records.listByIdPrefix,
    list: (options) => records.readPage('by-sort', undefined, pagingOf(options)),
    async getByPlaylistAndSourceSeriesId(playlistId, sourceSeriesId) {
      const range = createPlaylistSourceSeriesRange(playlistId, sourceSeriesId);
      const [found, another] = await records.readPage('by-playlist-source-series', range, { limit: 2 });
      return found && !another ? found : null;
    },
    listByPlaylist: (playlistId, options) =>
      records.readPage(
        resolvePlaylistSortIndexName(options?.sortOption),
        createPlaylistItemsRange(playlistId, options?.sortOption),
        options,
      ),
    listByName: (playlistId, name) =>
      records.readPage('by-playlist-name', createNamesakesRange(playlistId, name)),
    countByPlaylist: (playlistId, options) =>
      records.count('by-playlist-sort', createPlaylistSortRange(playlistId), options),
    deleteForPlaylist: (playlistId) =>
      records.deleteRange('by-playlist-sort', createPlaylistSortRange(playlistId)),
    search: (query, options) => records.readPage('by-sort', undefined, { ...options, query }),
  };
}

export function createGuideCollection(connection: LibraryConnection): GuideCollection {
  const records = createRecordStore(connection, 'guides', { toRow: toGuideRow, fromRow: fromGuideRow });
  return {
    listByChannel: (channelId) => records.readPage('by-channel-start', createChannelRange(channelId)),
    replaceForChannel: (channelId, entries) =>
      records.write(async (store) => {
        await deleteByIndex(store.index('by-channel-start'), createChannelRange(channelId));
        await bulkPutRows(store, entries, toGuideRow);
      }),
    removeByChannel: (channelId) => records.deleteRange('by-channel-start', createChannelRange(channelId)),
  };
}
