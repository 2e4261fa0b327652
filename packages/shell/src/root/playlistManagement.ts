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
