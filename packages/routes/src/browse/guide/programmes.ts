import { sortGuideEntries } from '@qelvo/catalog';
import type { GuideEntry } from '@qelvo/library';

/** In milliseconds since the epoch. */
export interface TimeSpan {
  readonly start: number;
  readonly stop: number;
}

export interface Programme extends TimeSpan {
  readonly entry: GuideEntry;
}

export const hourMs = 3_600_000;
const fullEpgPastHours = 6;
const fullEpgFutureHours = 12;
/** A programme longer than this is probably a mistake in the guide. It must not hide those after it. */
const longestSpanMs = 6 * hourMs;
const overlapToleranceMs = 1000;

/** Returns the day from local midnight to the next midnight. It has 23 or 25 hours when the clocks change. */
export function resolveDay(now: number): TimeSpan {
  const date = new Date(now);
  const midnight = (days: number) =>
    new Date(date.getFullYear(), date.getMonth(), date.getDate() + days).getTime();
  return { start: midnight(0), stop: midnight(1) };
}

/** The programmes that a channel's row shows: those of `day` in the hours around `now`, without overlaps. */
export function resolveProgrammes(entries: readonly GuideEntry[], day: TimeSpan, now: number): Programme[] {
  const from = Math.max(now - fullEpgPastHours * hourMs, day.start + 1);
  const to = Math.min(now + fullEpgFutureHours * hourMs, day.stop - 1);
  const inWindow = entries.filter(
    ({ startAt, stopAt }) => Date.parse(stopAt) >= from && Date.parse(startAt) <= to,
  );
  const kept = new Map<string, Programme>();
  let lastEnd = 0;
  for (const entry of sortGuideEntries(inWindow)) {
    const start = Date.parse(entry.startAt);
    const stop = Date.parse(entry.stopAt);
    if (!entry.id || kept.has(entry.id) || start < lastEnd - overlapToleranceMs) continue;
    kept.set(entry.id, { entry, start, stop });
    lastEnd = Math.min(stop, start + longestSpanMs);
  }
  return [...kept.values()];
}

/**
 * Returns the index of the programme on air at `time`, else of the next one, else of the last one. With
 * "forward", the next one is preferred to the one on air.
 */
export function resolveProgramIndexForTime(programmes: readonly TimeSpan[], time: number, mode?: 'forward') {
  const active = programmes.findIndex(({ start, stop }) => start <= time && time <= stop);
  const next = programmes.findIndex(({ start }) => start >= time);
  const choices = mode === 'forward' ? [next, active] : [active, next];
  return choices.find((index) => index >= 0) ?? Math.max(0, programmes.length - 1);
}
