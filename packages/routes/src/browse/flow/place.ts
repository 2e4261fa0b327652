import { createStore, updateStore } from '@qelvo/shell';
import type { BrowseCore, PlaceState, PlaceUnit } from '../contracts';

/**
 * The delay before `previewItemId` follows the focus. A held key passes many rows, and only the row where it
 * stops needs a request.
 */
const detailFocusThrottleMs = 120;

/** The values when no playlist is open. */
export const closedPlace = {
  openedPlaylistId: null,
  selectedItemId: null,
  selectedEpisodeId: null,
  selectedGuideId: null,
  isGuideExpanded: false,
  isDetailView: false,
  directItem: null,
} as const satisfies Partial<PlaceState>;

export function createPlace({ input }: Pick<BrowseCore, 'input'>): PlaceUnit {
  const state = createStore<PlaceState>({
    ...closedPlace,
    selectedPlaylistId: input.get().lastFavoriteId ?? null,
    previewItemId: null,
  });
  let waiting: { readonly itemId: string; readonly timer: ReturnType<typeof setTimeout> } | null = null;

  function stop() {
    clearTimeout(waiting?.timer);
    waiting = null;
  }

  function applyPreviewSelectionNow() {
    stop();
    updateStore(state, { previewItemId: state.get().selectedItemId });
  }

  return {
    state,
    stop,

    update: (changes) => updateStore(state, changes),

    follow() {
      const { selectedItemId: itemId, previewItemId, isDetailView } = state.get();
      const isListInView = !isDetailView && !input.get().isFullEpgMode;
      if (!isListInView || !itemId || itemId === previewItemId) return applyPreviewSelectionNow();
      if (waiting?.itemId === itemId) return;
      stop();
      waiting = { itemId, timer: setTimeout(applyPreviewSelectionNow, detailFocusThrottleMs) };
    },
  };
}
