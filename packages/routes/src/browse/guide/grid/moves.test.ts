/*
 * Checks where each arrow key leads in a small guide of four rows, the last of them without
 * programmes, and how fast a held key may repeat. Plain hours stand in for timestamps, which works
 * because `resolveMove` is given both the programmes and the time cursor.
 */
import { expect, it } from 'vitest';
import { channelIndex, isDuplicateMove, resolveMove } from './moves';

/** One list of hours for each row: at each hour one programme ends and the next begins. */
const changes = [[19, 20, 21], [19.5, 20.5, 22], [18, 19, 23], []];
const rows = {
  rowCount: changes.length,
  // The list [19, 20, 21] becomes 19 to 20 and 20 to 21: without its first item, each stop has the
  // index of its own start.
  listProgrammes: (row: number) =>
    (changes[row] ?? []).slice(1).map((stop, index) => ({ start: changes[row]?.[index] ?? 0, stop })),
};

it.each([
  ['down to what starts next, not to what runs', [0, 1], 'down', [1, 1]],
  ['down to what runs when nothing starts later', [1, 1], 'down', [2, 1]],
  ['down to a placeholder', [2, 1], 'down', [3, 0]],
  ['down the names', [0, channelIndex], 'down', [1, channelIndex]],
  ['right from a name to what runs', [1, channelIndex], 'right', [1, 0]],
  ['left to the name', [1, 0], 'left', [1, channelIndex]],
  ['nowhere from the top', [0, 0], 'up', null],
  ['nowhere from the end of a row', [0, 1], 'right', null],
] as const)('with the cursor at 20:00 an arrow leads %s', (_, [row, index], direction, target) => {
  expect(resolveMove(rows, { row, index }, direction, 20)).toEqual(
    target && { row: target[0], index: target[1] },
  );
});

// The window includes its last millisecond, so a repeat after 140 ms is ignored and one after 141
// ms counts.
it('paces a held key, but not a change of direction', () => {
  const last = { direction: 'down', atMs: 0 } as const;
  expect(isDuplicateMove(last, { direction: 'down', atMs: 140 })).toBe(true);
  expect(isDuplicateMove(last, { direction: 'down', atMs: 141 })).toBe(false);
  expect(isDuplicateMove(last, { direction: 'up', atMs: 1 })).toBe(false);
});
