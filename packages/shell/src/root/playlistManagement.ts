import type { ViewMode } from '../header';

/** What the header and the browse screens need of the actions on playlists. */
export interface PlaylistManagement {
  readonly viewMode: ViewMode;
  setViewMode(mode: ViewMode): void;
  readonly editMode: boolean;
  setEditMode(on: boolean): void;
  readonly batchSelectionCount: number;
  setSelectedBatchPlaylistIds(playlistIds: readonly string[]): void;
  requestCreate(asFavorite: boolean): void;
  requestDelete(): void;
  requestEdit(): void;
  requestEditById(playlistId: string): void;
  requestCopyToFavorites(): void;
}

const ignore = () => {};

export const noPlaylistManagement: PlaylistManagement = {
  viewMode: 'list',
  setViewMode: ignore,
  editMode: false,
  setEditMode: ignore,
  batchSelectionCount: 0,
  setSelectedBatchPlaylistIds: ignore,
  requestCreate: ignore,
  requestDelete: ignore,
  requestEdit: ignore,
  requestEditById: ignore,
  requestCopyToFavorites: ignore,
};
