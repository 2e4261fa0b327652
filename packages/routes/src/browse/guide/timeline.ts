import { resolveCurrentAndNextGuideEntries, resolveGuideWindowEntries } from '@qelvo/catalog';
import type { Asset, GuideEntry } from '@qelvo/library';
import { createStore } from '@qelvo/shell';
import type { BrowseCore, Unit } from '../contracts';
import { buildKey, createLatestRun } from '../latestRun';
import { selectSelectedItem } from '../selectors';
import { mayLoadGuide } from './channels';

export interface GuideTimelineState {
  readonly guideTimelineEntries: readonly GuideEntry[];
  readonly guideTimelineLoadState: 'idle' | 'loading';
}

const noTimeline: GuideTimelineState = { guideTimelineEntries: [], guideTimelineLoadState: 'idle' };

/**
 * Returns the chosen entry, else the one on air, the next or the first. Returns null if there are no entries.
 */
export function resolveSelectedGuide(entries: readonly GuideEntry[], selectedGuideId: string | null) {
  const { current, next } = resolveCurrentAndNextGuideEntries(entries);
  return entries.find(({ id }) => id === selectedGuideId) ?? current ?? next ?? entries[0] ?? null;
}

/** Loads the selected channel's past and coming programmes while its guide section is expanded. */
export function createGuideTimelineState(core: BrowseCore): Unit<GuideTimelineState> {
  const { input, gate, playlists, place, services } = core;
  const state = createStore(noTimeline);
  const run = createLatestRun();

  async function load(channel: Asset, signal: AbortSignal) {
    signal.addEventListener('abort', () => state.set(noTimeline));
    state.set({ ...noTimeline, guideTimelineLoadState: 'loading' });
    let guideTimelineEntries: readonly GuideEntry[] = [];
    try {
      const entries = await services.guides.listAll(channel);
      guideTimelineEntries = resolveGuideWindowEntries(entries, { maxPast: 4, maxFuture: 10 });
    } finally {
      if (!signal.aborted) state.set({ ...noTimeline, guideTimelineEntries });
    }
  }

  return {
    state,
    stop: () => run(null),
    follow() {
      const channel = selectSelectedItem(core);
      const isWanted = input.get().routeType === 'live' && place.state.get().isGuideExpanded;
      if (!isWanted || !mayLoadGuide(gate, channel)) return run(null);
      run(buildKey(channel.id, playlists.state.get().reloadToken), (signal) => load(channel, signal));
    },
  };
}
