import type { GuideCell } from './moves';

/** The number of rows in one block. The browser doesn't draw a block that is out of view. */
export const rowsPerBlock = 10;

export function readCell(target: EventTarget | null): GuideCell | null {
  const cell = target instanceof Element ? target.closest<HTMLElement>('[data-index]') : null;
  const row = cell?.closest<HTMLElement>('[data-row]');
  return cell && row ? { row: Number(row.dataset.row), index: Number(cell.dataset.index) } : null;
}

/**
 * Finds the cell by its position, because a search of the whole grid would take longer with every channel.
 */
export function findCell(grid: HTMLElement, { row, index }: GuideCell): HTMLElement | null {
  const block = grid.lastElementChild?.children[Math.floor(row / rowsPerBlock)];
  return block?.children[row % rowsPerBlock]?.querySelector(`[data-index="${index}"]`) ?? null;
}
