import type { CatalogItem } from '@qelvo/catalog';
import type { Ids, LibrarySortOption, Playlist } from '@qelvo/library';
import { noIds, toggleId } from './selection';

/** The items that an action of the person changes or copies. All of them are in one playlist. */
export interface ItemTargets {
  readonly playlistId: string;
  readonly ids: Ids;
  /** True if `ids` are the selected items. They are deselected when they have been copied or deleted. */
  readonly isBatch: boolean;
  /** Only given by the detail page. This item can come from the history and be missing in the library. */
  readonly item?: CatalogItem;
}

export type ItemDialog =
  | { readonly kind: 'menu' | 'batch' | 'delete'; readonly targets: ItemTargets }
  | { readonly kind: 'picker'; readonly targets: ItemTargets; readonly playlists: readonly Playlist[] }
  | { readonly kind: 'sort'; readonly pendingSortOption: LibrarySortOption }
  | { readonly kind: 'refresh' };

/** How the items of the opened playlist are being edited. */
export interface DetailUiState {
  readonly dialog: ItemDialog | null;
  readonly isDetailBatchEditMode: boolean;
  readonly selectedDetailItemIds: ReadonlySet<string>;
  /** The item that is being moved. It follows the focus until it is dropped. */
  readonly sortingItemId: string | null;
}

export type DetailUiAction =
  | { readonly type: 'show-dialog'; readonly dialog: ItemDialog | null }
  | { readonly type: 'enter-item-sort-mode' | 'toggle-selection'; readonly itemId: string }
  | { readonly type: 'deselect'; readonly ids: Ids }
  | {
      readonly type: 'exit-item-sort-mode' | 'toggle-batch-edit' | 'exit-batch-edit' | 'reset-playlist-close';
    };

export const initialDetailUiState: DetailUiState = {
  dialog: null,
  isDetailBatchEditMode: false,
  selectedDetailItemIds: noIds,
  sortingItemId: null,
};

/** Items can't be moved and selected at the same time. */
export function detailUiReducer(state: DetailUiState, action: DetailUiAction): DetailUiState {
  switch (action.type) {
    case 'show-dialog':
      return { ...state, dialog: action.dialog };
    case 'enter-item-sort-mode':
      return { ...initialDetailUiState, sortingItemId: action.itemId };
    case 'exit-item-sort-mode':
      return { ...state, sortingItemId: null };
    case 'toggle-batch-edit':
      return { ...initialDetailUiState, isDetailBatchEditMode: !state.isDetailBatchEditMode };
    case 'exit-batch-edit':
      return { ...state, isDetailBatchEditMode: false, selectedDetailItemIds: noIds };
    case 'toggle-selection':
      return { ...state, selectedDetailItemIds: toggleId(state.selectedDetailItemIds, action.itemId) };
    case 'deselect': {
      const kept = [...state.selectedDetailItemIds].filter((id) => !action.ids.includes(id));
      return { ...state, selectedDetailItemIds: new Set(kept) };
    }
    case 'reset-playlist-close':
      return initialDetailUiState;
  }
}
