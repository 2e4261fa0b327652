import type { GuideCell } from './moves';

/** The page skips the drawing of whole blocks that are out of view; for single rows that costs more than it saves. */
export const rowsPerBlock = 10;

export function readCell(target: EventTarget | null): GuideCell | null {
  const cell = target instanceof Element ? target.closest<HTMLElement>('[data-index]') : null;
  const row = cell?.closest<HTMLElement>('[data-row]');
  return cell && row ? { row: Number(row.dataset.row), index: Number(cell.dataset.index) } : null;
}

/** By position: a search of the whole grid would grow with the number of channels. */
export function findCell(grid: HTMLElement, { row, index }: GuideCell): HTMLElement | null {
  const block = grid.lastElementChild?.children[Math.floor(row / rowsPerBlock)];
  return block?.children[row % rowsPerBlock]?.querySelector(`[data-index="${index}"]`) ?? null;
}
