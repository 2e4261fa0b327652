import type { GuideCell } from './moves';

/**
 * How many rows share one block, which the browser doesn't draw while it is out of view. More and smaller
 * blocks would cost more time than they save.
 */
export const rowsPerBlock = 10;

export function readCell(target: EventTarget | null): GuideCell | null {
  const cell = target instanceof Element ? target.closest<HTMLElement>('[data-index]') : null;
  const row = cell?.closest<HTMLElement>('[data-row]');
  return cell && row ? { row: Number(row.dataset.row), index: Number(cell.dataset.index) } : null;
}

/** Goes to the cell by its position, as searching the whole grid would take longer with every channel. */
export function findCell(grid: HTMLElement, { row, index }: GuideCell): HTMLElement | null {
  const block = grid.lastElementChild?.children[Math.floor(row / rowsPerBlock)];
  return block?.children[row % rowsPerBlock]?.querySelector(`[data-index="${index}"]`) ?? null;
}
