import { createStore, updateStore } from '@qelvo/shell';
import type { BrowseCore, IntentsState, IntentsUnit, ItemsState } from '../contracts';

export function createViewIntents({ items }: Pick<BrowseCore, 'items'>): IntentsUnit {
  const state = createStore<IntentsState>({ visibleItemIds: [], hoveredItemId: null });
  let prunedFor: ItemsState['indexById'] | null = null;

  const setVisible: IntentsUnit['setVisible'] = (ids) => {
    const before = state.get().visibleItemIds;
    const isSame = ids.length === before.length && ids.every((id, index) => id === before[index]);
    if (!isSame) updateStore(state, { visibleItemIds: ids });
  };

  return {
    state,
    setVisible,
    handleDesktopItemHoverChange: (hoveredItemId) => updateStore(state, { hoveredItemId }),

    follow() {
      const { indexById } = items.state.get();
      if (indexById === prunedFor) return;
      prunedFor = indexById;
      const { visibleItemIds, hoveredItemId } = state.get();
      setVisible(visibleItemIds.filter((id) => indexById.has(id)));
      if (hoveredItemId && !indexById.has(hoveredItemId)) updateStore(state, { hoveredItemId: null });
    },
    stop() {
      prunedFor = null;
    },
  };
}
