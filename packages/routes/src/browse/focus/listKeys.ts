import type { Direction } from '@qelvo/shell';

export type BrowseNavigationAction =
  { readonly type: 'move'; readonly row: number } | { readonly type: 'focus-header' | 'leave-left' | 'none' };

/** Up and Down go to the previous and the next record, also in a grid. They never wrap around. */
export function resolveDirectionalNavigationAction(
  direction: Direction,
  row: number,
  rowCount: number,
): BrowseNavigationAction {
  if (direction === 'left') return { type: 'leave-left' };
  if (direction === 'up') return row > 0 ? { type: 'move', row: row - 1 } : { type: 'focus-header' };
  return direction === 'down' && row < rowCount - 1 ? { type: 'move', row: row + 1 } : { type: 'none' };
}
