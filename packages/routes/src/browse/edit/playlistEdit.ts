import { createStore } from '@qelvo/shell';
import { buildKey } from '../latestRun';
import { createActivationGuard } from './activationGuard';
import { dispatchBrowseFocusContent, type EditContext } from './context';
import { createDialogControl } from './dialogControl';
import { findIndexById, insertCard } from './listOrder';
import { onChange } from './onChange';
import {
  initialPlaylistUiState,
  type PlaylistDialog,
  type PlaylistUiAction,
  playlistUiReducer,
} from './playlistState';
import { createReordering } from './reordering';
import { reportOrderSave } from './saveOrder';

/** Lets the person select, move and edit the playlists of the list. */
export function createPlaylistEdit({ input, services, playlists, place, flow }: EditContext) {
  const state = createStore(initialPlaylistUiState);
  const dispatch = (action: PlaylistUiAction) => state.set(playlistUiReducer(state.get(), action));
  const guard = createActivationGuard();
  const dialog = createDialogControl<PlaylistDialog>({
    input,
    guard,
    get: () => state.get().dialog,
    show: (next) => dispatch({ type: 'show-dialog', dialog: next }),
  });
  const getList = () => playlists.state.get().playlists;

  /** Selects the playlist at this row, or the last playlist if the list has become shorter. */
  function focusPlaylistAtIndex(wanted: number) {
    const row = Math.min(wanted, getList().length - 1);
    const playlist = getList()[row];
    if (playlist) flow.applyPlaylistFocus(playlist.id);
  }

  const reordering = createReordering({
    guard,
    step: insertCard,
    getList,
    showList: playlists.replace,
    save(shown) {
      const { favoritesHub, routeType, t } = input.get();
      const { scope } = playlists.state.get();
      if (!scope) return;
      const key = `playlist-order:${favoritesHub ? 'favorites-' : ''}${routeType}`;
      const group = scope.kind === 'favorites' ? 'favorites' : scope;
      void reportOrderSave(services.writes.orderPlaylists(group, shown), key, t);
    },
    focusCard(id) {
      focusPlaylistAtIndex(findIndexById(getList(), id));
      dispatchBrowseFocusContent();
    },
    onMovingChange: (playlistId) =>
      dispatch(
        playlistId
          ? { type: 'start-playlist-direct-move', playlistId }
          : { type: 'finish-playlist-direct-move' },
      ),
  });

  const clearSelectedBatchPlaylistIds = () => dispatch({ type: 'clear-selected-batch-playlists' });

  function stop() {
    reordering.cancelMove();
    dialog.show(null);
  }

  let wasEditMode = false;
  const followEditMode = onChange(() => {
    if (wasEditMode) guard.arm('selectionEnd');
    wasEditMode = input.get().editMode;
    stop();
    clearSelectedBatchPlaylistIds();
  });
  const followOpenedPlaylist = onChange(() => {
    stop();
    guard.release();
  });
  const followLoad = onChange(reordering.endMove);
  const reportSelection = onChange(() =>
    input.get().onBatchSelectionChange([...state.get().selectedBatchPlaylistIds]),
  );

  return {
    state,
    guard,
    dialog,
    reordering,
    focusPlaylistAtIndex,
    clearSelectedBatchPlaylistIds,
    stop,

    follow() {
      followEditMode(input.get().editMode);
      followOpenedPlaylist(place.state.get().openedPlaylistId);
      followLoad(buildKey(playlists.state.get().reloadToken, input.get().playlistSearchQuery));
      reportSelection(state.get().selectedBatchPlaylistIds);
    },

    focus: reordering.followFocus,
    pick: reordering.pick,
    drop: reordering.dropPicked,

    /**
     * Called before a playlist opens. Returns true if it must not open, because the click or key was meant
     * for an edit, such as selecting the playlist.
     */
    claimsActivation(playlistId: string) {
      if (state.get().dialog || reordering.dropMoved(playlistId)) return true;
      if (!input.get().editMode) return guard.isHolding();
      dispatch({ type: 'toggle-selection', playlistId });
      return true;
    },

    openLongPressMenu(playlistId: string) {
      reordering.cancelMove();
      dialog.show({ kind: 'menu', playlistId });
    },
  };
}

export type PlaylistEdit = ReturnType<typeof createPlaylistEdit>;
