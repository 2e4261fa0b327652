import type { CatalogItem, TmdbPayload } from '@qelvo/catalog';
import { createStore, updateStore } from '@qelvo/shell';
import type { BrowseCore, BrowseFlow, Unit } from '../contracts';
import { buildKey, createLatestRun } from '../latestRun';
import { wait } from '../lists/waiting';
import { selectDetailItem, selectIsDetailPageOpen, selectLoadState, selectSelectedItem } from '../selectors';
import { scheduleAfterDetailPaint } from './afterPaint';
import {
  applyVodDetailTmdbPayload,
  buildEnrichmentRequest,
  lacksTmdbPayload,
  localizeTmdbFields,
} from './itemData';
import { createListPrefetch } from './listPrefetch';
import { buildTmdbEnrichmentKey } from './requests';
import { createTmdbWriteBack } from './writeBack';

const tmdbFocusDwellMs = 900;

export interface TmdbHydrationState {
  readonly isFocusedItemTmdbHydrating: boolean;
}

/** Looks up films and series in TMDB: the one on the detail page, the focused one and those in view. */
export function createBrowseTmdbHydration(
  core: BrowseCore,
  mirrorItems: BrowseFlow['mirrorItems'],
): Unit<TmdbHydrationState> {
  const { input, gate, items, services } = core;
  const { requests, cooldowns } = services.filmDatabase;
  const state = createStore<TmdbHydrationState>({ isFocusedItemTmdbHydrating: false });
  const writeBack = createTmdbWriteBack({
    writes: services.writes,
    isLoading: () => selectLoadState(core) !== 'idle',
  });
  const prefetch = createListPrefetch(core, async (item, signal) => {
    if (isWorthAsking(item)) await lookUp(item, signal);
  });
  const latest = createLatestRun();
  /** TMDB's answers by item id. */
  const answers = new Map<string, TmdbPayload>();
  let answeredIds = items.state.get().ids;
  let localized: { locale: string; list: readonly CatalogItem[]; seen: WeakSet<CatalogItem> } | null = null;

  const buildRequest = (item: CatalogItem) => buildEnrichmentRequest(item, input.get().locale);
  const cooldownKeyOf = (item: CatalogItem) => buildTmdbEnrichmentKey(buildRequest(item));
  const shouldRequestVodDetailTmdbHydration = (item: CatalogItem) =>
    !gate.isPassiveLoadBlockedForItem(item) && lacksTmdbPayload(item, input.get().locale);
  const isWorthAsking = (item: CatalogItem) =>
    shouldRequestVodDetailTmdbHydration(item) && !cooldowns.hasActiveCooldown(cooldownKeyOf(item));

  async function lookUp(item: CatalogItem, signal: AbortSignal) {
    const payload = await requests.requestEnrichment(buildRequest(item));
    if (signal.aborted) return;
    cooldowns.setCooldown(cooldownKeyOf(item), payload?.tmdbMatchStatus === 'matched' ? 'success' : 'empty');
    if (!payload) return;
    answers.set(item.id, payload);
    mirrorItems([item.id], (shown) => applyVodDetailTmdbPayload(shown, payload));
    writeBack.queueTmdbPersistence(item, payload);
  }

  /** Ignores `cooldowns`, because the person has opened the page of this film or series. */
  async function hydrateMissingTmdbForDetailPage(item: CatalogItem, signal: AbortSignal) {
    if (!shouldRequestVodDetailTmdbHydration(item)) return;
    await scheduleAfterDetailPaint();
    if (!signal.aborted) await lookUp(item, signal);
  }

  async function hydrateFocusedItem(item: CatalogItem, signal: AbortSignal) {
    if (!isWorthAsking(item)) return;
    const setHydrating = (isFocusedItemTmdbHydrating: boolean) =>
      updateStore(state, { isFocusedItemTmdbHydrating });
    setHydrating(true);
    signal.addEventListener('abort', () => setHydrating(false));
    await wait(tmdbFocusDwellMs);
    try {
      // `prefetch` looks up all rows in view, so it has often looked up this item during the wait.
      if (!signal.aborted && isWorthAsking(item)) await lookUp(item, signal);
    } catch (error) {
      if (!signal.aborted) cooldowns.setCooldown(cooldownKeyOf(item), 'error');
      throw error;
    } finally {
      if (!signal.aborted) setHydrating(false);
    }
  }

  function followTitle() {
    const isPageOpen = selectIsDetailPageOpen(core);
    const item = isPageOpen ? selectDetailItem(core) : selectSelectedItem(core);
    if (!item) return latest(null);
    latest(buildKey(item.id, input.get().locale, isPageOpen, gate.revision.get()), (signal) => {
      writeBack.postpone();
      return isPageOpen ? hydrateMissingTmdbForDetailPage(item, signal) : hydrateFocusedItem(item, signal);
    });
  }

  /**
   * When the items have been read from the library again, for example after an import, adds to them the TMDB
   * answers that the library doesn't hold yet.
   */
  function followReload() {
    const { ids } = items.state.get();
    if (ids === answeredIds) return;
    answeredIds = ids;
    for (const [id, payload] of answers) {
      const item = items.find(id);
      if (!item) answers.delete(id);
      else if (lacksTmdbPayload(item, payload.language))
        items.patch([id], (read) => applyVodDetailTmdbPayload(read, payload));
    }
  }

  /**
   * Shows each item's TMDB texts in the app's language, if the item holds them. `seen` contains the items
   * that this function has already checked.
   */
  function followLanguage() {
    const { locale } = input.get();
    const list = items.state.get().items;
    if (localized?.locale === locale && localized.list === list) return;
    const seen = localized?.locale === locale ? localized.seen : new WeakSet<CatalogItem>();
    localized = { locale, list, seen };
    const fresh = list.filter((item) => item.metadataBlob && !seen.has(item));
    for (const item of fresh) seen.add(item);
    const ids = fresh.filter((item) => localizeTmdbFields(item, locale) !== item).map(({ id }) => id);
    if (ids.length > 0) items.patch(ids, (item) => localizeTmdbFields(item, locale));
  }

  // Stores the waiting answers when the window is hidden, because it may be about to close.
  const flushWhenHidden = () => document.hidden && void writeBack.flushPendingTmdbPersistence();

  return {
    state,
    follow() {
      if (input.get().routeType === 'live') return;
      // Adding the same listener again has no effect.
      globalThis.document?.addEventListener('visibilitychange', flushWhenHidden);
      followReload();
      followTitle();
      followLanguage();
      prefetch.follow();
    },
    stop() {
      globalThis.document?.removeEventListener('visibilitychange', flushWhenHidden);
      latest(null);
      prefetch.stop();
      void writeBack.flushPendingTmdbPersistence();
    },
  };
}
