import { createStore } from '@qelvo/shell';
import type { BrowseCore, BrowseFocusTarget, PlaceState, PlaceUnit } from '../contracts';
import { updateStore } from '../updateStore';

/** A held key passes many rows: only the one it rests on is worth a request. */
const detailFocusThrottleMs = 120;

/** What belongs to an opened playlist, as it is without one. */
export const closedPlace = {
  openedPlaylistId: null,
  selectedItemId: null,
  selectedEpisodeId: null,
  selectedGuideId: null,
  isGuideExpanded: false,
  isDetailView: false,
  directItem: null,
} as const satisfies Partial<PlaceState>;

const isBrowseFocusTargetEqual = (a: BrowseFocusTarget | null, b: BrowseFocusTarget | null) =>
  a?.columnId === b?.columnId && a?.itemId === b?.itemId && a?.row === b?.row;

export function createPlace({ input }: Pick<BrowseCore, 'input'>): PlaceUnit {
  const state = createStore<PlaceState>({
    ...closedPlace,
    selectedPlaylistId: null,
    previewItemId: null,
    focusTarget: null,
  });
  let waiting: { readonly itemId: string; readonly timer: ReturnType<typeof setTimeout> } | null = null;

  function stop() {
    clearTimeout(waiting?.timer);
    waiting = null;
  }

  function showPreview() {
    stop();
    updateStore(state, { previewItemId: state.get().selectedItemId });
  }

  return {
    state,
    stop,

    update(changes) {
      const current = state.get().focusTarget;
      const { focusTarget = current } = changes;
      const isSame = isBrowseFocusTargetEqual(current, focusTarget);
      updateStore(state, { ...changes, focusTarget: isSame ? current : focusTarget });
    },

    follow() {
      const { selectedItemId: itemId, previewItemId, isDetailView } = state.get();
      const isListInView = !isDetailView && !input.get().isFullEpgMode;
      if (!isListInView || !itemId || itemId === previewItemId) return showPreview();
      if (waiting?.itemId === itemId) return;
      stop();
      waiting = { itemId, timer: setTimeout(showPreview, detailFocusThrottleMs) };
    },
  };
}
