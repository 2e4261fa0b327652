import { warn } from '@qelvo/common';
import type { LibrarySortOption, StorageAdapter } from '@qelvo/library';
import { createStore, isAutomaticDetailSortEnabledForRoute } from '@qelvo/shell';
import type { BrowseCore, SortState, SortUnit } from '../contracts';
import { createLatestRun } from '../latestRun';

/** Films and series share one preference. */
const detailSortPreferenceStorageKey = 'qelvo:browse:detail-sort-preference:v1:vod';

const sortOptions: readonly LibrarySortOption[] = ['name-asc', 'name-desc', 'added-asc', 'added-desc'];

type Store = Pick<StorageAdapter, 'getItem' | 'setItem'>;

/** Earlier versions kept the preference in the page's own store, and would look for it there again. */
const legacyStorage: Store = {
  getItem: async (key) => globalThis.localStorage?.getItem(key) ?? null,
  setItem: async (key, value) => globalThis.localStorage?.setItem(key, value),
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
  const state = createStore<SortState>({ appliedSortOption: null, isRead: !isSortable });
  const run = createLatestRun();

  return {
    state,
    follow: () =>
      run(state.get().isRead ? null : detailSortPreferenceStorageKey, async (signal) => {
        const appliedSortOption = await readDetailSortPreferenceValue(services.storage);
        if (!signal.aborted) state.set({ appliedSortOption, isRead: true });
      }),
    stop: () => run(null),

    apply(option) {
      if (!isSortable) return;
      state.set({ appliedSortOption: option, isRead: true });
      for (const store of [services.storage, legacyStorage]) void writeTo(store, option);
    },
  };
}
