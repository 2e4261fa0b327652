/*
 * Finds out which cards are in or near the visible part of a scrolling element, and reports this
 * to the list's events. Measuring the first card gives the geometry, and the geometry and the
 * scroll position give the range of rows. Scrolling, resizing, a new geometry and a new number of
 * records all lead to the same calculation.
 */
import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useState } from 'react';
import type { CardEvents, CardKind, CardRecord } from './contracts';
import { measureList, noRows, resolveRowsBetween, unmeasured } from './geometry';

interface ViewportOptions<T> {
  readonly kind: CardKind<T>;
  readonly records: readonly T[];
  readonly events: CardEvents;
  readonly isHidden: boolean;
}

/**
 * Returning the last object lets React skip the render, and effects that depend on it don't run
 * again. Otherwise every scroll event would count as a change.
 */
const keepIfEqual =
  <T extends object>(next: T) =>
  (last: T) =>
    (Object.keys(next) as (keyof T)[]).every((key) => next[key] === last[key]) ? last : next;

/**
 * Returns which cards are in or near the view. Calls `nearEnd` when the person has scrolled almost to the
 * end.
 */
export function useViewport<T extends CardRecord>(
  listRef: RefObject<HTMLElement | null>,
  { kind, records, events, isHidden }: ViewportOptions<T>,
) {
  const [geometry, setGeometry] = useState(unmeasured);
  const [nearRows, setNearRows] = useState(noRows);

  const followScroll = useEffectEvent(() => {
    const list = listRef.current;
    if (!list || list.clientHeight === 0) return setNearRows(noRows);
    const { scrollTop, scrollHeight, clientHeight } = list;
    const bottom = scrollTop + clientHeight;
    setNearRows(
      keepIfEqual(resolveRowsBetween(geometry, scrollTop - kind.nearMargin, bottom + kind.nearMargin)),
    );
    // Can be called at each scroll event near the end, so `nearEnd` must bear repeated calls.
    if (geometry.pitch > 0 && scrollHeight - bottom < kind.endDistance) events.nearEnd?.();
  });

  const isEmpty = records.length === 0;
  useLayoutEffect(() => {
    const list = listRef.current;
    if (!list || isEmpty || isHidden) return;
    const measure = () => {
      const measured = measureList(list);
      if (measured) setGeometry(keepIfEqual(measured));
      // Still uses the geometry of the last render. If `measured` differs, the effect below
      // calculates the rows again.
      followScroll();
    };
    measure();
    const observer = new ResizeObserver(measure);
    const handleScroll = () => followScroll();
    observer.observe(list);
    list.addEventListener('scroll', handleScroll, { passive: true });
    return () => {
      observer.disconnect();
      list.removeEventListener('scroll', handleScroll);
      setNearRows(noRows);
    };
  }, [listRef, isEmpty, isHidden]);

  // A list that is too short to scroll sends no scroll event, but must also ask for more items.
  useEffect(() => followScroll(), [geometry, records.length]);

  // The range counts full lines, so its end may lie beyond the last record, where `slice` stops.
  useEffect(() => {
    events.visible?.(records.slice(nearRows.start, nearRows.end).map(({ id }) => id));
  }, [events, records, nearRows]);
  useEffect(() => () => events.visible?.([]), [events]);

  return { geometry, nearRows };
}
