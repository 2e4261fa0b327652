import type { Direction } from '../focus/geometry';
import { getKeyCode } from '../keys/keyMeanings';
import { pinLength } from './pinHash';

interface Cell {
  readonly row: number;
  readonly column: number;
}

export const addDigit = (entered: string, digit: string) =>
  entered.length < pinLength ? entered + digit : entered;

/** Some remotes and number pads send only a `keyCode`, and no `key`. */
export function resolveDigitFromKeyboard(event: Pick<KeyboardEvent, 'key' | 'keyCode'>): string | null {
  if (/^[0-9]$/.test(event.key)) return event.key;
  const keyCode = getKeyCode(event);
  if (keyCode >= 48 && keyCode <= 57) return String(keyCode - 48);
  return keyCode >= 96 && keyCode <= 105 ? String(keyCode - 96) : null;
}

/**
 * Returns the next cell in that direction, or undefined at the edge. Up and down skip rows without cells and
 * take the nearest column.
 */
export function findNeighbour<T extends Cell>(cells: readonly T[], from: Cell, direction: Direction) {
  const step = direction === 'left' || direction === 'up' ? -1 : 1;
  if (direction === 'left' || direction === 'right') {
    return cells.find(({ row, column }) => row === from.row && column === from.column + step);
  }
  const distance = ({ row, column }: Cell) =>
    (row - from.row) * step * 100 + Math.abs(column - from.column) * 10 + column;
  return cells
    .filter(({ row }) => (row - from.row) * step > 0)
    .sort((one, other) => distance(one) - distance(other))[0];
}
