import type { CatalogItem } from '@qelvo/catalog';
import { createStore, updateStore } from '@qelvo/shell';
import type { ItemsState, ItemsUnit } from '../contracts';
import { isTypingInListSearch } from '../focus/searchBox';
import { buildKey, createLatestRun } from '../latestRun';
import { reportFailure } from '../reportFailure';
import {
  defaultCatalogItemBatchSize,
  type ItemsRequest,
  type ItemsSources,
  loadInitialPlaylistItems,
  readBatch,
  readRouteItem,
  resolveItemsRequest,
} from './readItems';
import { ensureMinimumLoadingDuration, waitForNextTask } from './waiting';

function listed(items: readonly CatalogItem[]) {
  const ids = items.map(({ id }) => id);
  const indexById = new Map<string, number>();
  for (const id of ids) indexById.set(id, indexById.size);
  return { items, ids, indexById };
}

const noItems: ItemsState = {
  ...listed([]),
  playlistId: null,
  hasMore: false,
  errorKey: null,
  viewKey: null,
  loadKey: null,
  routeItem: null,
};

/** What is needed to load more items of the visible list. */
interface Paging {
  readonly request: ItemsRequest;
  readonly signal: AbortSignal;
  /**
   * The items that are shown at the top of the list, although their place is further down: the route names
   * them, or a search has found them. An id is removed when its item is loaded in its normal place.
   */
  readonly earlyIds: Set<string>;
  isReading: boolean;
}

export function createBrowseItemsState(sources: ItemsSources): ItemsUnit {
  const { input, services, place } = sources;
  const state = createStore(noItems);
  const runFirstLoad = createLatestRun();
  const runRouteItem = createLatestRun();
  let paging: Paging | null = null;

  /** Returns the list with the route's item, which is put first if the list lacks it. */
  function hydrateRouteItemIntoBatch(
    from: Paging,
    list: ItemsState,
    askedId: string,
    item: CatalogItem | null,
  ) {
    const routeItem = { askedId, id: item?.id ?? null };
    if (!item || list.indexById.has(item.id)) return { ...list, routeItem };
    from.earlyIds.add(item.id);
    return { ...list, ...listed([item, ...list.items]), routeItem };
  }

  const findIn = ({ items, indexById }: ItemsState, id: string | null) =>
    (id && items[indexById.get(id) ?? -1]) || null;

  async function load(request: ItemsRequest, signal: AbortSignal) {
    const startedAt = Date.now();
    const linger = () =>
      ensureMinimumLoadingDuration(startedAt, input.get().timingProfile.minimumLoadingIndicatorMs);
    const { playlist, options, viewKey, loadKey } = request;
    const empty = { ...noItems, playlistId: playlist.id, viewKey, loadKey };
    // A reload reads as many items as are shown now, so that the person keeps their place in the list.
    const shownCount = paging?.request.viewKey === viewKey ? state.get().items.length : 0;
    const isSearchOver = !options.query && paging?.request.options.query;
    const next: Paging = { request, signal, earlyIds: new Set(), isReading: false };
    await waitForNextTask();
    if (signal.aborted) return;

    try {
      const limit = Math.max(request.batchSize, shownCount);
      const { items, hasMore } = await loadInitialPlaylistItems(services, request, limit);
      let list: ItemsState = { ...empty, ...listed(items), hasMore };
      // After a search, the item that was found stays in the list, unless the search was deleted in its box. Then
      // no card has the focus.
      const foundId = isSearchOver && !isTypingInListSearch() ? place.state.get().selectedItemId : null;
      const askedId = input.get().initialItemId ?? foundId;
      if (askedId) {
        const item = findIn(list, askedId) ?? (await readRouteItem(services, request, askedId));
        list = hydrateRouteItemIntoBatch(next, list, askedId, item);
      }
      await linger();
      if (signal.aborted) return;
      paging = next;
      state.set(list);
    } catch (error) {
      await linger();
      if (signal.aborted) return;
      paging = null;
      state.set({ ...empty, errorKey: reportFailure(input, 'Failed to load the items', error) });
    }
  }

  /** If the route changes to another item while the list is visible, adds that item if the list lacks it. */
  function followRouteItem() {
    const from = paging;
    const askedId = input.get().initialItemId;
    if (!from || from.signal.aborted || !askedId) return runRouteItem(null);
    runRouteItem(buildKey(from.request.loadKey, askedId), async (signal) => {
      if (state.get().routeItem?.askedId === askedId) return;
      const item = findIn(state.get(), askedId) ?? (await readRouteItem(services, from.request, askedId));
      if (!signal.aborted) state.set(hydrateRouteItemIntoBatch(from, state.get(), askedId, item));
    });
  }

  async function readNextBatch(from: Paging) {
    const { request, signal, earlyIds } = from;
    const offset = state.get().items.length - earlyIds.size;
    from.isReading = true;
    const { items: batch, hasMore } = await readBatch(
      services,
      request,
      offset,
      defaultCatalogItemBatchSize,
    ).finally(() => {
      // As soon as the list shows this batch, it may ask for the next one.
      from.isReading = false;
    });
    if (signal.aborted) return;
    const { items, indexById } = state.get();
    // If items were removed during the read, this batch doesn't continue where the list now ends.
    if (offset !== items.length - earlyIds.size) return;
    for (const { id } of batch) earlyIds.delete(id);
    const added = batch.filter(({ id }) => !indexById.has(id));
    updateStore(state, { ...(added.length > 0 && listed([...items, ...added])), hasMore });
  }

  return {
    state,
    find: (id) => findIn(state.get(), id),

    isLoading() {
      const request = resolveItemsRequest(sources);
      return request !== null && request.loadKey !== state.get().loadKey;
    },

    follow() {
      const request = resolveItemsRequest(sources);
      if (request?.playlist.id !== state.get().playlistId) {
        paging = null;
        state.set(noItems);
      }
      const { reloadToken, playlistsReadyToken } = sources.playlists.state.get();
      const isReady = reloadToken === playlistsReadyToken && sources.sort.state.get().isRead;
      if (request && isReady) runFirstLoad(request.loadKey, (signal) => load(request, signal));
      else runFirstLoad(null);
      followRouteItem();
    },

    stop() {
      runFirstLoad(null);
      runRouteItem(null);
    },

    async loadMoreItems() {
      const from = paging;
      if (!from || from.signal.aborted || from.isReading || !state.get().hasMore) return;
      try {
        await readNextBatch(from);
      } catch (error) {
        if (!from.signal.aborted) reportFailure(input, 'Failed to load more items', error);
      }
    },

    isEarly: (id) => paging?.earlyIds.has(id) ?? false,
    settle: (id) => paging?.earlyIds.delete(id) ?? false,

    patch(ids, change) {
      const { items, indexById } = state.get();
      let patched: CatalogItem[] | null = null;
      for (const id of ids) {
        const index = indexById.get(id) ?? -1;
        const item = items[index];
        const next = item && change(item);
        if (!next || next === item) continue;
        patched ??= [...items];
        patched[index] = next;
      }
      if (patched) updateStore(state, { items: patched });
    },

    replace(items) {
      const list = listed(items);
      for (const id of paging?.earlyIds ?? []) if (!list.indexById.has(id)) paging?.earlyIds.delete(id);
      updateStore(state, list);
    },
  };
}
