export * from './app';
export { createJsonLibraryDatabase } from './create-library';
export * from './database';
export * from './favorites/copies';
export {
  createEmptyUserPlaylist,
  defaultFavoritePlaylists,
  defaultPlaylistName,
} from './favorites/playlists';
export { createFavoritePlaylistService, type PlaylistMaterialization } from './favorites/service';
export { applyPagination, matchesContainsQuery } from './filtering';
export * from './ordering';
export * from './records';
export { createMemoryStorageAdapter } from './storage/memory-adapter';
export { createUserStateStore, normalizeReference, resolveHistoryIdentity } from './user-state';
