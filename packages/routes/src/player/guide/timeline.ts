import { resolveCurrentAndNextGuideEntries, resolveGuideWindowEntries } from '@qelvo/catalog';
import type { GuideEntry } from '@qelvo/library';

type Entries = readonly GuideEntry[];

/** The programmes that the panel steps through, and the one that it shows. */
export interface Timeline {
  readonly entries: Entries;
  readonly index: number;
}

/** The guides that the provider has sent for a channel. */
export interface GuideAnswer {
  readonly fullGuides: Entries;
  /** The current and the next programme, requested only when the full guide is empty. */
  readonly fallbackLiveGuides: Entries;
}

/**
 * Returns the programmes around now from the full guide. If it has none, returns `cachedLiveGuides`, or else
 * `fallbackLiveGuides`.
 */
export function resolvePlaybackEpgTimeline(answer: GuideAnswer | null, cachedLiveGuides: Entries): Entries {
  const window = resolveGuideWindowEntries(answer?.fullGuides ?? [], { maxPast: 4, maxFuture: 10 });
  return [window, cachedLiveGuides].find(({ length }) => length > 0) ?? answer?.fallbackLiveGuides ?? [];
}

export const clampIndex = (index: number, count: number) => Math.max(Math.min(index, count - 1), 0);

/**
 * Returns the index of the current programme, or else of the next one. If all programmes are over, returns
 * the index of the programme that the panel has shown until now.
 */
export function resolvePlaybackEpgSelectedIndex(previous: Timeline, entries: Entries): number {
  const { current, next } = resolveCurrentAndNextGuideEntries(entries);
  const found = [current ?? next, previous.entries[previous.index]]
    .map((wanted) => entries.findIndex(({ id }) => id === wanted?.id))
    .find((index) => index >= 0);
  return found ?? clampIndex(previous.index, entries.length);
}
