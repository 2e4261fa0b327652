/*
 * Carries out the library writes that affect whole groups of rows, such as the contents of a
 * playlist or of a provider. Where a collection already has a fitting method, that one is used
 * directly. The others run in a single transaction over the stores they name, so a failure part of
 * the way leaves no half-finished change. Rows are found through index ranges, and when series go,
 * their ids lead to the episodes that must go with them.
 */
import type { LibraryDatabase, LibraryStore } from '../database';
import { applyLocks } from '../locks';
import { contentTypes } from '../records';
import { readLocks } from './locks';
import {
  createPlaylistSortRange,
  createPlaylistTypeRange,
  createProviderAssetTypeRange,
  createProviderIdRange,
  createProviderSortRange,
  createSeriesEpisodesRange,
} from './ranges';
import { readPrimaryKeysByIndex } from './reads';
import type { LibraryConnection } from './recordStore';
import { toAssetRow, toPlaylistRow, toSeriesRow } from './rows';
import type { RecordStoreName } from './schema';
import { bulkPutRows, deleteByIds, deleteByIndex, replaceByIndex, runWrite } from './writes';

type Collections = Pick<LibraryDatabase, 'providers' | 'playlists' | 'assets' | 'series'>;

export function createLibraryStore(
  { database, memories }: LibraryConnection,
  collections: Collections,
): LibraryStore {
  // `names` serves two purposes: it tells `runWrite` which record stores the transaction needs,
  // and it selects the memories to forget. An operation must therefore name a store even if it
  // only reads from it.
  const write = <T>(names: RecordStoreName[], operation: (transaction: IDBTransaction) => Promise<T>) =>
    memories.forgetAround(names, () => runWrite(database, names, operation));

  // Deletes the episodes of the given series, one range after the other. The transaction must
  // include 'assets'. An empty list deletes nothing.
  const deleteEpisodes = async (transaction: IDBTransaction, seriesIds: readonly string[]) => {
    const episodes = transaction.objectStore('assets').index('by-series-type-season-sort');
    for (const seriesId of seriesIds) await deleteByIndex(episodes, createSeriesEpisodesRange(seriesId));
  };

  return {
    activateProvider: collections.providers.setActive,
    upsertPlaylists: (playlists) =>
      write(['playlists'], async (transaction) => {
        // Locks are stored apart from the playlists, so they are applied to the incoming records
        // before these are stored. Reading them in the same transaction keeps them from changing
        // before the rows are put.
        const locked = applyLocks(await readLocks(transaction), playlists);
        await bulkPutRows(transaction.objectStore('playlists'), locked, toPlaylistRow);
      }),
    upsertAssets: collections.assets.upsertMany,
    upsertSeries: collections.series.upsertMany,
    upsertEpisodes: collections.assets.upsertMany,
    deleteAssetsForPlaylist: collections.assets.deleteForPlaylist,
    deleteSeriesForPlaylist: collections.series.deleteForPlaylist,

    // Removes the playlists, assets and series of a provider. The provider's own row stays, as its
    // store isn't part of the transaction.
    clearProviderData: (providerId) =>
      write(['playlists', 'assets', 'series'], async (transaction) => {
        const playlists = transaction.objectStore('playlists').index('by-provider-sort');
        await deleteByIndex(playlists, createProviderSortRange(providerId));
        const assets = transaction.objectStore('assets').index('by-provider-type');
        // The range covers one type at a time, so a type that isn't in `contentTypes` would keep
        // its assets.
        for (const type of contentTypes) {
          await deleteByIndex(assets, createProviderAssetTypeRange(providerId, type));
        }
        const series = transaction.objectStore('series').index('by-provider');
        await deleteByIndex(series, createProviderIdRange(providerId));
      }),

    // Touches only the assets of this type. Those of other types in the same playlist stay.
    replaceAssetsForPlaylist: (playlistId, type, assets) =>
      write(['assets'], async (transaction) => {
        const index = transaction.objectStore('assets').index('by-playlist-type');
        await replaceByIndex(index, createPlaylistTypeRange(playlistId, type), assets, toAssetRow);
      }),

    replaceSeriesForPlaylist: (playlistId, series) =>
      write(['series'], async (transaction) => {
        const index = transaction.objectStore('series').index('by-playlist-sort');
        await replaceByIndex(index, createPlaylistSortRange(playlistId), series, toSeriesRow);
      }),

    // `span` narrows the range, so a long list can be replaced in parts, for example first the ids
    // up to 'a299' and then those after it.
    replaceAssetsForProviderAndType: (providerId, type, assets, span) =>
      write(['assets'], async (transaction) => {
        const index = transaction.objectStore('assets').index('by-provider-type');
        const range = createProviderAssetTypeRange(providerId, type, span);
        await replaceByIndex(index, range, assets, toAssetRow);
      }),

    replaceSeriesForProvider: (providerId, series, span) =>
      write(['series', 'assets'], async (transaction) => {
        const index = transaction.objectStore('series').index('by-provider');
        const range = createProviderIdRange(providerId, span);
        const removed = await replaceByIndex(index, range, series, toSeriesRow);
        // Episodes are rows of another store, and IndexedDB doesn't delete related rows by itself.
        // Without this step they would stay without their series.
        await deleteEpisodes(transaction, removed);
        return removed;
      }),

    deletePlaylistWithItems: (playlistId) =>
      write(['playlists', 'assets', 'series'], async (transaction) => {
        // One range serves two indexes, those of the series and of the assets, because both are
        // called 'by-playlist-sort' and start with the playlist.
        const range = createPlaylistSortRange(playlistId);
        const series = transaction.objectStore('series').index('by-playlist-sort');
        // The ids must be read before the series are deleted, because afterwards the index no
        // longer lists them. They are needed for the episodes and for the result.
        const seriesIds = await readPrimaryKeysByIndex(series, range);
        await deleteEpisodes(transaction, seriesIds);
        await deleteByIndex(series, range);
        await deleteByIndex(transaction.objectStore('assets').index('by-playlist-sort'), range);
        await deleteByIds(transaction.objectStore('playlists'), [playlistId]);
        return seriesIds;
      }),

    // The series themselves stay. Their store is named only because their ids are read from it.
    deleteEpisodesForSeriesInPlaylist: (playlistId) =>
      write(['assets', 'series'], async (transaction) => {
        const series = transaction.objectStore('series').index('by-playlist-sort');
        await deleteEpisodes(
          transaction,
          await readPrimaryKeysByIndex(series, createPlaylistSortRange(playlistId)),
        );
      }),
  };
}
