import { noIds, toggleId } from './selection';

export interface PlaylistDialog {
  readonly kind: 'menu' | 'delete';
  readonly playlistId: string;
}

/**
 * How the list of playlists is being edited. Playlists can be selected while `BrowseInput.editMode` is true.
 */
export interface PlaylistUiState {
  readonly dialog: PlaylistDialog | null;
  readonly selectedBatchPlaylistIds: ReadonlySet<string>;
  /** The playlist that is being moved. It follows the focus until it is dropped. */
  readonly draggingPlaylistId: string | null;
}

export type PlaylistUiAction =
  | { readonly type: 'show-dialog'; readonly dialog: PlaylistDialog | null }
  | { readonly type: 'start-playlist-direct-move' | 'toggle-selection'; readonly playlistId: string }
  | { readonly type: 'finish-playlist-direct-move' | 'clear-selected-batch-playlists' };

export const initialPlaylistUiState: PlaylistUiState = {
  dialog: null,
  selectedBatchPlaylistIds: noIds,
  draggingPlaylistId: null,
};

export function playlistUiReducer(state: PlaylistUiState, action: PlaylistUiAction): PlaylistUiState {
  switch (action.type) {
    case 'show-dialog':
      return { ...state, dialog: action.dialog };
    case 'start-playlist-direct-move':
      return { ...state, dialog: null, draggingPlaylistId: action.playlistId };
    case 'finish-playlist-direct-move':
      return { ...state, draggingPlaylistId: null };
    case 'toggle-selection':
      return {
        ...state,
        selectedBatchPlaylistIds: toggleId(state.selectedBatchPlaylistIds, action.playlistId),
      };
    case 'clear-selected-batch-playlists':
      return { ...state, selectedBatchPlaylistIds: noIds };
  }
}
