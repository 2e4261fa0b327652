import { type RefObject, useLayoutEffect, useState } from 'react';

export const rowHeight = 88;
/** How many rows are drawn beyond each edge, so that quick scrolling shows no gap. */
const spareRows = 4;

/** Tells which rows of the scrolling list to draw. `centerOn` scrolls a row to the middle of the list. */
export function useRowsInView(listRef: RefObject<HTMLElement | null>, count: number) {
  const [topRow, setTopRow] = useState(0);
  const [rowsInView, setRowsInView] = useState(0);

  useLayoutEffect(() => {
    const list = listRef.current;
    if (!list) return;
    const measure = () => {
      setTopRow(Math.floor(list.scrollTop / rowHeight));
      setRowsInView(Math.ceil(list.clientHeight / rowHeight));
    };
    const listeners = new AbortController();
    list.addEventListener('scroll', measure, listeners);
    window.addEventListener('resize', measure, listeners);
    measure();
    return () => listeners.abort();
  }, [listRef]);

  const first = Math.max(topRow - spareRows, 0);
  const end = Math.min(topRow + rowsInView + spareRows, count);
  return {
    rows: Array.from({ length: Math.max(end - first, 0) }, (_, offset) => first + offset),
    centerOn(row: number) {
      const list = listRef.current;
      if (!list) return;
      list.scrollTop = (row + 0.5) * rowHeight - list.clientHeight / 2;
      // The scroll event comes one frame later. Without this line, the list would be empty until then.
      setTopRow(Math.floor(list.scrollTop / rowHeight));
    },
  };
}
