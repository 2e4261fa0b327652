import { resolveCurrentAndNextGuideEntries, resolveGuideWindowEntries } from '@qelvo/catalog';
import type { GuideEntry } from '@qelvo/library';

type Entries = readonly GuideEntry[];

/** The programmes that the panel steps through, and the one that it shows. */
export interface Timeline {
  readonly entries: Entries;
  readonly index: number;
}

/** What the provider has told of a channel. */
export interface GuideAnswer {
  readonly fullGuides: Entries;
  /** Now and next, asked for where the full guide is empty. */
  readonly fallbackLiveGuides: Entries;
}

/** The hours around now of the full guide; without that, what the header knows, else the fallback. */
export function resolvePlaybackEpgTimeline(answer: GuideAnswer | null, cachedLiveGuides: Entries): Entries {
  const window = resolveGuideWindowEntries(answer?.fullGuides ?? [], { maxPast: 4, maxFuture: 10 });
  return [window, cachedLiveGuides].find(({ length }) => length > 0) ?? answer?.fallbackLiveGuides ?? [];
}

export const clampIndex = (index: number, count: number) => Math.max(Math.min(index, count - 1), 0);

/** What is on now or comes next; where all is over, the programme or the place that was shown before. */
export function resolvePlaybackEpgSelectedIndex(previous: Timeline, entries: Entries): number {
  const { current, next } = resolveCurrentAndNextGuideEntries(entries);
  const found = [current ?? next, previous.entries[previous.index]]
    .map((wanted) => entries.findIndex(({ id }) => id === wanted?.id))
    .find((index) => index >= 0);
  return found ?? clampIndex(previous.index, entries.length);
}
