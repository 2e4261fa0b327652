import type { Direction } from '@qelvo/shell';
import { resolveProgramIndexForTime, type TimeSpan } from '../programmes';

/** `index` counts the row's programmes from 0. A row without programmes has an empty cell at 0. */
export interface GuideCell {
  readonly row: number;
  readonly index: number;
}

/** The index of the cell with the channel's name. */
export const channelIndex = -1;

const defaultDuplicateMoveWindowMs = 140;

export interface VerticalMove {
  readonly direction: 'up' | 'down';
  readonly atMs: number;
}

/**
 * Returns true if `move` follows `last` so soon that it must be ignored. This slows down a held key, so that
 * the eye can follow the focus.
 */
export const isDuplicateMove = (last: VerticalMove | null, move: VerticalMove) =>
  last?.direction === move.direction && move.atMs - last.atMs <= defaultDuplicateMoveWindowMs;

export interface GuideRows {
  readonly rowCount: number;
  listProgrammes(row: number): readonly TimeSpan[];
}

/**
 * Returns the cell to which an arrow key leads, or null at an edge. `timeCursor` is the start of the last
 * focused programme.
 */
export function resolveMove(
  { rowCount, listProgrammes }: GuideRows,
  { row, index }: GuideCell,
  direction: Direction,
  timeCursor: number,
): GuideCell | null {
  const isChannel = index === channelIndex;
  if (direction === 'left') return isChannel ? null : { row, index: index - 1 };
  if (direction === 'right') {
    if (isChannel) return { row, index: resolveProgramIndexForTime(listProgrammes(row), timeCursor) };
    return index + 1 < listProgrammes(row).length ? { row, index: index + 1 } : null;
  }
  const target = direction === 'down' ? row + 1 : row - 1;
  if (target < 0 || target >= rowCount) return null;
  if (isChannel) return { row: target, index };
  return { row: target, index: resolveProgramIndexForTime(listProgrammes(target), timeCursor, 'forward') };
}
