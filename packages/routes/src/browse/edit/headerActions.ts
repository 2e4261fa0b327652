/*
 * Turns the header's app events into dialogs and mode changes for the opened playlist's items. The
 * sort, refresh and selection-mode events do nothing unless a playlist is open and `editMode` is
 * off. The two events for selected items depend on `getSelection` instead, and do nothing when it
 * returns null. Dialogs open through one helper, which cancels a running move first.
 */
import { isAutomaticDetailSortEnabledForRoute, onAppEvent } from '@qelvo/shell';
import type { EditContext } from './context';
import type { ItemEdit } from './itemEdit';
import type { ItemDialog } from './itemState';

const defaultDetailSortOption = 'name-asc';

/** Handles the header's buttons for the opened playlist, until the returned function is called. */
export function bindDetailHeaderActions({ input, place, sort }: EditContext, edit: ItemEdit) {
  const isInPlaylist = () => place.state.get().openedPlaylistId !== null && !input.get().editMode;

  function open(dialog: ItemDialog) {
    edit.reordering.cancelMove();
    edit.dialog.show(dialog);
  }

  function openForSelection(kind: 'batch' | 'delete') {
    const targets = edit.getSelection();
    if (targets) open({ kind, targets });
  }

  const stops = [
    onAppEvent('qelvo:open-detail-sort-modal', () => {
      if (!isInPlaylist() || !isAutomaticDetailSortEnabledForRoute(input.get().routeType)) return;
      open({
        kind: 'sort',
        pendingSortOption: sort.state.get().appliedSortOption ?? defaultDetailSortOption,
      });
    }),
    onAppEvent('qelvo:open-detail-refresh-confirm', () => {
      if (isInPlaylist()) open({ kind: 'refresh' });
    }),
    onAppEvent('qelvo:toggle-detail-batch-edit-mode', () => {
      if (!isInPlaylist()) return;
      edit.reordering.cancelMove();
      // Read the mode before the dispatch flips it. Once it has ended, `claimsActivation` no
      // longer selects items and relies on `guard.isHolding()`, so only leaving the mode arms the
      // guard.
      if (edit.state.get().isDetailBatchEditMode) edit.guard.arm('selectionEnd');
      edit.dispatch({ type: 'toggle-batch-edit' });
    }),
    onAppEvent('qelvo:detail-batch-add-to-favorites', () => openForSelection('batch')),
    onAppEvent('qelvo:detail-batch-delete-request', () => openForSelection('delete')),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}
