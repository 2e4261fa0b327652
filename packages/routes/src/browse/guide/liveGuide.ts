/*
 * Fills the channel list with what is on now and next, from two sides that share one cache: a
 * queue for the rows in view and a delayed request for the selected channel. `follow` is the entry
 * point and compares the screen with what it saw last, so it can be called after any change.
 * Answers reach the state through `show`, which replaces the map instead of changing it. A new
 * playlist, reload token or gate revision gives a new source key, and with it a new queue.
 */
import { resolveCurrentAndNextGuideEntries } from '@qelvo/catalog';
import type { Asset, GuideEntry, Ids } from '@qelvo/library';
import { createStore, updateStore } from '@qelvo/shell';
import type { AskInTurn } from '../../guides/turns';
import type { BrowseCore, Unit } from '../contracts';
import { buildKey, createLatestRun } from '../latestRun';
import { wait } from '../lists/waiting';
import { createDesktopPrefetchCoordinator, type DesktopPrefetchCoordinator } from '../prefetchCoordinator';
import { selectSelectedItem } from '../selectors';
import { mayLoadGuide } from './channels';
import { createGuideCache } from './guideCache';

const liveGuideFocusDebounceMs = 320;
const liveGuideDesktopConcurrency = 4;
const minuteMs = 60_000;

export interface ChannelGuide {
  /** The programme that was on air when the provider was asked, and the next. */
  readonly entries: readonly GuideEntry[];
  /**
   * Null if none of `entries` is on air. `pickProgramme` always makes a new object, so that the channel's row
   * renders again and its progress bar moves.
   */
  readonly current: GuideEntry | null;
  readonly pickedAt: number;
}

export interface LiveGuideState {
  readonly guidesByItemId: ReadonlyMap<string, ChannelGuide>;
  /** "loading" while the selected channel's programmes are being fetched. */
  readonly guideLoadState: 'idle' | 'loading';
}

function pickProgramme(entries: readonly GuideEntry[]): ChannelGuide {
  const { current } = resolveCurrentAndNextGuideEntries(entries);
  return { entries, current: current && { ...current }, pickedAt: Date.now() };
}

/**
 * Compares whole minutes of the clock, not the time that has passed: a pick at 10:00:59 is
 * outdated at 10:01:00.
 */
const isOutdated = ({ pickedAt }: ChannelGuide) =>
  Math.floor(pickedAt / minuteMs) !== Math.floor(Date.now() / minuteMs);

/** Loads the current and the next programme of the channels in view and of the selected channel. */
export function createLiveGuideState(core: BrowseCore, askInTurn: AskInTurn): Unit<LiveGuideState> {
  const { input, gate, playlists, place, items, intents } = core;
  const state = createStore<LiveGuideState>({ guidesByItemId: new Map(), guideLoadState: 'idle' });
  const cache = createGuideCache(core.services.guides, askInTurn);
  const runSource = createLatestRun();
  const runSelected = createLatestRun();
  let prefetch: DesktopPrefetchCoordinator<string> | null = null;
  // What the last call of `queueVisibleDesktopGuideItems` saw. The lists are compared by identity,
  // not by content.
  let seen: { readonly ids?: Ids; readonly visibleItemIds?: Ids } = {};

  const getReloadToken = () => playlists.state.get().reloadToken;

  function show(itemId: string, entries: readonly GuideEntry[]) {
    const { guidesByItemId } = state.get();
    const shown = guidesByItemId.get(itemId);
    // Without this check each call would make a new map and draw the row again, even with the same
    // entries in the same minute.
    if (shown?.entries === entries && !isOutdated(shown)) return;
    updateStore(state, { guidesByItemId: new Map(guidesByItemId).set(itemId, pickProgramme(entries)) });
  }

  async function load(channel: Asset, signal: AbortSignal) {
    const entries = await cache.requestCurrentAndNextGuide(channel, getReloadToken());
    // An answer that comes too late isn't shown, but the cache has kept it for the next visit.
    if (!signal.aborted) show(channel.id, entries);
  }

  async function configureDesktopGuidePrefetch(signal: AbortSignal) {
    const queue = createDesktopPrefetchCoordinator<string>({
      concurrency: liveGuideDesktopConcurrency,
      async run(itemId, taskSignal) {
        // The item is looked up when its turn comes, not when it is queued, because it may have
        // left the list or become locked in between.
        const item = items.find(itemId);
        if (mayLoadGuide(gate, item)) await load(item, taskSignal);
      },
    });
    prefetch = queue;
    // Forgetting what was seen makes the next comparison fail, so that the rows in view go into
    // the new queue even if the lists are the same.
    seen = {};
    signal.addEventListener('abort', () => {
      queue.clear();
      state.set({ guidesByItemId: new Map(), guideLoadState: 'idle' });
    });
  }

  function pruneDesktopGuideResults() {
    const { guidesByItemId } = state.get();
    const kept = [...guidesByItemId].filter(([itemId]) => items.find(itemId));
    if (kept.length < guidesByItemId.size) updateStore(state, { guidesByItemId: new Map(kept) });
  }

  function queueVisibleDesktopGuideItems() {
    const { ids } = items.state.get();
    const { visibleItemIds } = intents.state.get();
    const before = seen;
    seen = { ids, visibleItemIds };
    if (ids !== before.ids) pruneDesktopGuideResults();
    if (ids !== before.ids || visibleItemIds !== before.visibleItemIds) {
      // Drops the waiting rows that have left the view, so that they don't hold up the ones that
      // came into it.
      prefetch?.retainQueued(visibleItemIds);
      for (const key of visibleItemIds) prefetch?.enqueue({ key, value: key, priority: 'visible' });
    }
    // This runs after every change on the screen, such as a move of the focus, so no timer is needed.
    if (!input.get().activePlaybackReferenceId) visibleItemIds.forEach(renewProgramme);
  }

  /** Finds out which programme is on air now, at most once a minute. If none is known, asks the provider. */
  function renewProgramme(itemId: string) {
    const shown = state.get().guidesByItemId.get(itemId);
    if (!shown || !isOutdated(shown)) return;
    // With entries from 10 to 11 and from 11 to 12, a call at 11:05 moves on to the second without
    // a request. At 12:05 none is on air, and the provider is asked. As `show` also renews
    // `pickedAt`, the next attempt waits for the next minute.
    show(itemId, shown.entries);
    const isKnown = state.get().guidesByItemId.get(itemId)?.current;
    if (!isKnown) prefetch?.enqueue({ key: itemId, value: itemId, priority: 'visible' });
  }

  async function loadGuideEntriesForLiveAsset(channel: Asset, signal: AbortSignal) {
    const fresh = cache.readFresh(channel, getReloadToken());
    // A fresh answer is shown at once, without the delay and without the loading state.
    if (fresh) return show(channel.id, fresh);
    // When the selection moves on, the loading state ends here and not in `finally`. A late answer
    // for the old channel would otherwise switch off the loading state of the new one.
    signal.addEventListener('abort', () => updateStore(state, { guideLoadState: 'idle' }));
    await wait(liveGuideFocusDebounceMs);
    if (signal.aborted) return;
    updateStore(state, { guideLoadState: 'loading' });
    try {
      await load(channel, signal);
    } finally {
      if (!signal.aborted) updateStore(state, { guideLoadState: 'idle' });
    }
  }

  function stop() {
    runSelected(null);
    runSource(null);
  }

  return {
    state,
    stop,
    follow() {
      const { openedPlaylistId } = place.state.get();
      if (input.get().routeType !== 'live' || !openedPlaylistId) return stop();
      const sourceKey = buildKey(openedPlaylistId, getReloadToken(), gate.revision.get());
      // This must come before the rows are queued, because they would otherwise go into the queue
      // of the previous source.
      runSource(sourceKey, configureDesktopGuidePrefetch);
      queueVisibleDesktopGuideItems();
      const selected = selectSelectedItem(core);
      if (!mayLoadGuide(gate, selected)) return runSelected(null);
      // The source key is part of this key, so the same channel is loaded again after a reload.
      runSelected(buildKey(sourceKey, selected.id), (signal) =>
        loadGuideEntriesForLiveAsset(selected, signal),
      );
    },
  };
}
