import { createStore, sendAppEvent } from '@qelvo/shell';
import { buildKey } from '../latestRun';
import { createActivationGuard } from './activationGuard';
import { dispatchBrowseFocusContent, type EditContext } from './context';
import { createDialogControl } from './dialogControl';
import {
  type DetailUiAction,
  detailUiReducer,
  type ItemDialog,
  type ItemTargets,
  initialDetailUiState,
} from './itemState';
import { swapCards } from './listOrder';
import { onChange } from './onChange';
import { createReordering } from './reordering';
import { reportOrderSave } from './saveOrder';

/** Lets the person select, move and edit the items of the opened playlist. */
export function createItemEdit({ input, services, items, place, sort, flow }: EditContext) {
  const state = createStore(initialDetailUiState);
  const dispatch = (action: DetailUiAction) => state.set(detailUiReducer(state.get(), action));
  const guard = createActivationGuard();
  const dialog = createDialogControl<ItemDialog>({
    input,
    guard,
    get: () => state.get().dialog,
    show: (next) => dispatch({ type: 'show-dialog', dialog: next }),
  });

  /** Selects the item at this row, or the last item if the list has become shorter. */
  function focusItemAtIndex(wanted: number) {
    const { ids } = items.state.get();
    const row = Math.min(wanted, ids.length - 1);
    const id = ids[row];
    if (id) flow.handleItemFocus(id, row);
  }

  const reordering = createReordering({
    guard,
    step: swapCards,
    getList: () => items.state.get().items,
    showList: items.replace,
    save(shown, movedId) {
      const { routeType, playlistSearchQuery, t } = input.get();
      const { playlistId } = items.state.get();
      if (!playlistId) return;
      const key = `detail-item-order:${routeType}:${playlistId}`;
      const isSorted = sort.state.get().appliedSortOption !== null;
      // Some items are shown at the top although their place is further down. If the person moves one of them,
      // the visible order is stored as the beginning of the playlist.
      const isFromBelow = items.settle(movedId) && !playlistSearchQuery;
      const write = isSorted || isFromBelow ? services.writes.putItemsFirst : services.writes.orderItems;
      const saved = write(
        playlistId,
        shown.filter((id) => !items.isEarly(id)),
      );
      void reportOrderSave(isSorted ? saved.then(sort.end) : saved, key, t);
    },
    focusCard(id) {
      focusItemAtIndex(items.state.get().indexById.get(id) ?? 0);
      dispatchBrowseFocusContent();
    },
    onMovingChange: (itemId) =>
      dispatch(itemId ? { type: 'enter-item-sort-mode', itemId } : { type: 'exit-item-sort-mode' }),
  });

  const followOpenedPlaylist = onChange(() => dispatch({ type: 'reset-playlist-close' }));
  const followLoad = onChange(reordering.endMove);
  const reportSelection = onChange(() => {
    const { isDetailBatchEditMode: active, selectedDetailItemIds } = state.get();
    sendAppEvent('qelvo:detail-batch-state', { active, selectionCount: selectedDetailItemIds.size });
  });

  return {
    state,
    dispatch,
    guard,
    dialog,
    reordering,
    focusItemAtIndex,

    follow() {
      followOpenedPlaylist(place.state.get().openedPlaylistId);
      followLoad(buildKey(place.state.get().openedPlaylistId, items.state.get().loadKey));
      reportSelection(buildKey(state.get().isDetailBatchEditMode, state.get().selectedDetailItemIds.size));
    },

    stop() {
      reordering.endMove();
      dispatch({ type: 'reset-playlist-close' });
      reportSelection(null);
    },

    /**
     * Returns the selected items: first those in the list, then those that a search hides. Returns null if
     * none is selected.
     */
    getSelection(): ItemTargets | null {
      const { playlistId, ids } = items.state.get();
      const chosen = state.get().selectedDetailItemIds;
      const selected = [...new Set([...ids.filter((id) => chosen.has(id)), ...chosen])];
      return playlistId && selected.length > 0 ? { playlistId, ids: selected, isBatch: true } : null;
    },

    focus: reordering.followFocus,
    pick: reordering.pick,
    drop: reordering.dropPicked,

    /**
     * Called before an item opens. Returns true if it must not open, because the click or key was meant for
     * an edit, such as selecting the item.
     */
    claimsActivation(itemId: string) {
      if (state.get().dialog || reordering.dropMoved(itemId)) return true;
      if (!state.get().isDetailBatchEditMode) return guard.isHolding();
      dispatch({ type: 'toggle-selection', itemId });
      return true;
    },

    openLongPressMenu(itemId: string) {
      const { playlistId } = items.state.get();
      reordering.cancelMove();
      if (playlistId) dialog.show({ kind: 'menu', targets: { playlistId, ids: [itemId], isBatch: false } });
    },
  };
}

export type ItemEdit = ReturnType<typeof createItemEdit>;
