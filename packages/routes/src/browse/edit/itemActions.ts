/*
 * Carries out what the person chooses in the item dialogs: deleting, locking, sorting and
 * refreshing. Deleting and locking hand `dialog.run` a job that writes to the library, then
 * updates the shown list, and returns the function that closes the dialog. The order matters,
 * because a failed write must leave the list as it was. Sorting and refreshing are passed on to
 * `flow`.
 */
import { createItemStore, type LibrarySortOption } from '@qelvo/library';
import { sendAppEvent } from '@qelvo/shell';
import type { EditContext } from './context';
import type { ItemEdit } from './itemEdit';
import type { ItemTargets } from './itemState';

/** The actions of the opened playlist's dialogs, except for the favourite picker. */
export function createItemActions(context: EditContext, edit: ItemEdit) {
  const { services, gate, items, flow } = context;
  const { dialog, dispatch, reordering } = edit;

  async function mayUnlock({ ids }: ItemTargets) {
    // Items stay selected during a search, so the visible list may lack some of them.
    const unlisted = await createItemStore(services.library).read(ids.filter((id) => !items.find(id)));
    // `items.find` yields nothing for an item that a search hides. The `item &&` test skips that
    // gap, and `unlisted` supplies the item instead. The first refusal ends the loop, so one
    // locked item blocks the whole selection.
    for (const item of [...ids.map(items.find), ...unlisted]) {
      if (item && !(await gate.mayOpenItem(item))) return false;
    }
    return true;
  }

  function showRemoval({ playlistId, ids, isBatch }: ItemTargets) {
    const shown = items.state.get();
    // Another playlist may have been opened while the library was deleting. Its rows and selection
    // must stay untouched.
    if (shown.playlistId !== playlistId) return;
    const removed = new Set(ids);
    // Find the row before the items go. Deleting "e" from "abcde" gives row 4, which
    // `focusItemAtIndex` lowers to 3, so "d" gets the focus. If the item isn't listed, row -1
    // matches nothing and the focus stays.
    const row = shown.ids.findIndex((id) => removed.has(id));
    items.replace(shown.items.filter(({ id }) => !removed.has(id)));
    dispatch(isBatch ? { type: 'exit-batch-edit' } : { type: 'deselect', ids });
    edit.focusItemAtIndex(isBatch ? 0 : row);
  }

  return {
    cancel: () => dialog.close('cancel'),

    handleLongPressMove: reordering.startMove,

    handleLongPressDeleteRequest: (targets: ItemTargets) => dialog.show({ kind: 'delete', targets }),

    handleConfirmDetailBatchDelete: (targets: ItemTargets) =>
      dialog.run(async () => {
        await services.writes.removeItems(targets.playlistId, targets.ids);
        showRemoval(targets);
        sendAppEvent('qelvo:reload-playlists', { source: 'remote-catalog:detail-delete' });
        return () => dialog.close('confirm');
      }),

    handleCancelDetailBatchDelete: ({ isBatch }: ItemTargets) => dialog.close(isBatch ? 'confirm' : 'cancel'),

    /** Asks for the PIN only before unlocking. Selected items stay selected, for the person's next action. */
    setBatchItemProtection: (targets: ItemTargets, isProtected: boolean) =>
      dialog.run(async () => {
        // Locking skips `mayUnlock` altogether. After a refusal nothing is written, but the dialog
        // still closes.
        if (isProtected || (await mayUnlock(targets))) {
          await services.writes.lockItems(targets.playlistId, targets.ids, isProtected);
          flow.mirrorItems(targets.ids, (item) => ({ ...item, isProtected }));
          gate.noteLockChange();
        }
        return () => dialog.close('cancel');
      }),

    // Shows the same dialog again with the new choice marked. The list is sorted only on
    // confirmation, so cancelling simply drops the choice.
    handleSelectDetailSortOption: (pendingSortOption: LibrarySortOption) =>
      dialog.show({ kind: 'sort', pendingSortOption }),

    handleConfirmSortModal(option: LibrarySortOption) {
      flow.applySortOption(option);
      dialog.close('confirm');
    },

    handleCancelDetailSortModal() {
      edit.focusItemAtIndex(0);
      dialog.close('confirm');
    },

    handleConfirmDetailRefresh() {
      dialog.close('confirm');
      void flow.handleRefresh();
    },

    handleCancelDetailRefreshModal: () => dialog.close('confirm'),
  };
}
