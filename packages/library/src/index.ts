export {
  appLibraryDatabase,
  appLibraryWrites,
  appStorageAdapter,
  appUserStateStore,
  backfillFavoriteSeriesSourceContext,
  copyPlaylistSnapshotToFavorites,
  ensureDefaultFavoritePlaylists,
  isAppLibraryUnreadable,
  provideCatalogMaterialization,
} from './app';
export { createJsonLibraryDatabase } from './createLibrary';
export type {
  IdSpan,
  LibraryDatabase,
  LibraryPageOptions,
  LibrarySortOption,
  StorageAdapter,
  UserStateStore,
} from './database';
export {
  cloneAssetIntoPlaylist,
  cloneEpisodeIntoPlaylist,
  cloneSeriesIntoPlaylist,
  parseSourceSeriesIdFromFavoriteSeriesId,
  resolveProviderIdFromSeriesIdentifier,
} from './favorites/copies';
export {
  createEmptyUserPlaylist,
  defaultFavoritePlaylists,
  defaultPlaylistName,
} from './favorites/playlists';
export { applyPagination, matchesContainsQuery } from './filtering';
export { createItemStore, isAssetRecord } from './itemStore';
export {
  applyLocks,
  createLock,
  createLockTest,
  handOnLocks,
  type Lock,
  listLocksOf,
  listSourceIds,
} from './locks';
export { createOperationLock } from './operationLock';
export {
  comparePositions,
  compareStrings,
  resolveSortableAddedAt,
  sortAssets,
  sortEpisodes,
  sortGuides,
  sortPlaylistItemsForQuery,
  sortProviders,
  sortSeries,
} from './ordering';
export { resolvePictureUrl } from './pictures';
export {
  type Asset,
  type CatalogItem,
  type ContentType,
  contentTypes,
  createEmptyLibrarySnapshot,
  type GuideEntry,
  isSeriesRecord,
  type LibrarySnapshot,
  type Lockable,
  type Playlist,
  type Provider,
  type SavedReference,
  type Series,
} from './records';
export { createMemoryStorageAdapter } from './storage/memoryAdapter';
export { resolveTitleId } from './titleIds';
export { createUserStateStore, normalizeReference, resolveHistoryIdentity } from './userState';
export { createLibraryWrites, type LibraryWrites } from './writes/libraryWrites';
export type { Ids } from './writes/order';
