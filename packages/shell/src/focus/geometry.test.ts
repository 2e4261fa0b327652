/*
 * Checks findNearestBox on a fixed layout, where boxes go by their index and -1 means that no box
 * qualifies.
 */
import { expect, it } from 'vitest';
import { type Direction, findNearestBox } from './geometry';

const box = (left: number, top: number, width = 100, height = 100) => ({
  left,
  top,
  right: left + width,
  bottom: top + height,
});

// A row with two posters, a wide one below them, and a button far up to the right.
const boxes = [box(0, 200), box(120, 200), box(0, 320, 220), box(900, 0, 40, 40)];

// From 2 up, both posters cost 35 (gap 20 plus shift 60 / 4), and a tie keeps the lower index.
it.each<[from: number, direction: Direction, to: number]>([
  [0, 'right', 1],
  [1, 'left', 0],
  [0, 'left', -1],
  [0, 'down', 2],
  [2, 'up', 0],
  [1, 'up', 3],
  [2, 'down', -1],
])('from %i to the %s', (from, direction, to) => {
  const start = boxes[from] ?? box(0, 0);
  expect(findNearestBox(start, boxes, direction)).toBe(to);
});

it('stays in its column and row when only that counts', () => {
  expect(findNearestBox(box(120, 200), [box(900, 0, 40, 40)], 'up', true)).toBe(-1);
});

// The grown box ends at 105, past the neighbour's left edge at 102, but the neighbour's centre at
// 152 still lies beyond it.
it('finds the neighbour of an element that has grown over it', () => {
  expect(findNearestBox(box(-5, -5, 110, 110), [box(102, 0)], 'right')).toBe(0);
});
