import type { GuideEntry } from '@qelvo/library';

export interface GuideSelection {
  readonly current: GuideEntry | null;
  readonly next: GuideEntry | null;
}

export interface GuideWindowOptions {
  readonly now?: Date | number;
  /** At most this many entries before the programme on air are returned. */
  readonly maxPast?: number;
  readonly maxFuture?: number;
}

/** Sorts by start. Entries that start together keep their order. */
export const sortGuideEntries = (guides: readonly GuideEntry[]): GuideEntry[] =>
  [...guides].sort((left, right) => Date.parse(left.startAt) - Date.parse(right.startAt) || 0);

export const isGuideEntryAiring = (guide: GuideEntry, now: Date | number = Date.now()): boolean =>
  Date.parse(guide.startAt) <= Number(now) && Number(now) < Date.parse(guide.stopAt);

/** Returns how much of the programme is over, from 0 to 1. Null when its start or end isn't a valid time. */
export const getGuideEntryProgress = (guide: GuideEntry, now: Date | number = Date.now()): number | null => {
  const start = Date.parse(guide.startAt);
  const length = Date.parse(guide.stopAt) - start;
  return length > 0 ? Math.min(1, Math.max(0, (Number(now) - start) / length)) : null;
};

export const resolveCurrentAndNextGuideEntries = (
  guides: readonly GuideEntry[],
  now: Date | number = Date.now(),
): GuideSelection => {
  const sorted = sortGuideEntries(guides);
  const index = sorted.findIndex(
    (guide) => isGuideEntryAiring(guide, now) || Date.parse(guide.startAt) > Number(now),
  );
  const found = sorted[index] ?? null;
  if (!found || !isGuideEntryAiring(found, now)) return { current: null, next: found };
  return { current: found, next: sorted[index + 1] ?? null };
};

/**
 * Returns the entries around the programme on air. When none is on air, returns those around the next
 * programme, or around the last one when all are over.
 */
export const resolveGuideWindowEntries = (
  guides: readonly GuideEntry[],
  { now = Date.now(), maxPast, maxFuture }: GuideWindowOptions = {},
): GuideEntry[] => {
  const sorted = sortGuideEntries(guides);
  const { current, next } = resolveCurrentAndNextGuideEntries(sorted, now);
  const present = current ?? next;
  const anchor = present ? sorted.indexOf(present) : sorted.length - 1;
  const first = Math.max(0, anchor - resolveCount(maxPast, 4));
  return sorted.slice(first, anchor + resolveCount(maxFuture, 8) + 1);
};

const resolveCount = (value: number | undefined, fallback: number): number =>
  value !== undefined && Number.isFinite(value) && value >= 0 ? Math.floor(value) : fallback;
