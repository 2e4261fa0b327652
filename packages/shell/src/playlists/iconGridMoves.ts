import type { Direction } from '../focus/geometry';

/** Returns how many options stand in the first row. */
export function resolveIconGridColumns(options: readonly HTMLElement[]): number {
  const tops = options.map((option) => option.getBoundingClientRect().top);
  const nextRow = tops.findIndex((top) => Math.abs(top - (tops[0] ?? 0)) > 2);
  return nextRow > 0 ? nextRow : Math.max(options.length, 1);
}

/** Returns the index of the option that an arrow key leads to, or null at the edge of the grid. */
export function moveIconGridFocus(
  index: number,
  direction: Direction,
  { count, columns }: { readonly count: number; readonly columns: number },
): number | null {
  const column = index % columns;
  if ((direction === 'left' && column === 0) || (direction === 'right' && column === columns - 1))
    return null;
  const next = index + { left: -1, right: 1, up: -columns, down: columns }[direction];
  return next >= 0 && next < count ? next : null;
}
