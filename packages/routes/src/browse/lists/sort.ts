import { warn } from '@qelvo/common';
import type { LibrarySortOption, StorageAdapter } from '@qelvo/library';
import { createStore, isAutomaticDetailSortEnabledForRoute, updateStore } from '@qelvo/shell';
import type { BrowseCore, SortState, SortUnit } from '../contracts';
import { createLatestRun } from '../latestRun';

/** Films and series share one preference. */
const detailSortPreferenceStorageKey = 'qelvo:browse:detail-sort-preference:v1:vod';

const sortOptions: readonly LibrarySortOption[] = ['name-asc', 'name-desc', 'added-asc', 'added-desc'];

type Store = Pick<StorageAdapter, 'getItem' | 'setItem' | 'removeItem'>;

/** Older versions use `localStorage`, and must find the preference there if they are installed again. */
const legacyStorage: Store = {
  getItem: async (key) => globalThis.localStorage?.getItem(key) ?? null,
  setItem: async (key, value) => globalThis.localStorage?.setItem(key, value),
  removeItem: async (key) => globalThis.localStorage?.removeItem(key),
};

const warnOfFailure = (error: unknown) => warn('[browse] sort preference', error);

async function readFrom(store: Store) {
  const value = await store.getItem(detailSortPreferenceStorageKey).catch(warnOfFailure);
  return sortOptions.find((option) => option === value) ?? null;
}

const writeTo = (store: Store, option: LibrarySortOption) =>
  store.setItem(detailSortPreferenceStorageKey, option).catch(warnOfFailure);

async function readDetailSortPreferenceValue(storage: Store) {
  const stored = await readFrom(storage);
  if (stored) return stored;
  const older = await readFrom(legacyStorage);
  if (older) await writeTo(storage, older);
  return older;
}

export function createSortPreference({ input, services }: Pick<BrowseCore, 'input' | 'services'>): SortUnit {
  const isSortable = isAutomaticDetailSortEnabledForRoute(input.get().routeType);
  const state = createStore<SortState>({ appliedSortOption: null, isRead: !isSortable, sortCount: 0 });
  const run = createLatestRun();
  const stores = [services.storage, legacyStorage];

  return {
    state,
    follow: () =>
      run(state.get().isRead ? null : detailSortPreferenceStorageKey, async (signal) => {
        const appliedSortOption = await readDetailSortPreferenceValue(services.storage);
        if (!signal.aborted) updateStore(state, { appliedSortOption, isRead: true });
      }),
    stop: () => run(null),

    apply(option) {
      if (!isSortable) return;
      const { appliedSortOption, sortCount } = state.get();
      const isAnother = option !== appliedSortOption;
      state.set({ appliedSortOption: option, isRead: true, sortCount: sortCount + Number(isAnother) });
      for (const store of stores) void writeTo(store, option);
    },

    end() {
      updateStore(state, { appliedSortOption: null });
      for (const store of stores) {
        void store.removeItem(detailSortPreferenceStorageKey).catch(warnOfFailure);
      }
    },
  };
}
