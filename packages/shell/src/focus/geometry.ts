export type Direction = 'left' | 'right' | 'up' | 'down';

export interface Box {
  readonly left: number;
  readonly right: number;
  readonly top: number;
  readonly bottom: number;
}

/**
 * Gives the edges of a box other names, so that the same code works for all directions. A move in `direction`
 * reaches `near` first and `far` last.
 */
function turn({ left, right, top, bottom }: Box, direction: Direction) {
  switch (direction) {
    case 'right':
      return { near: left, far: right, low: top, high: bottom };
    case 'left':
      return { near: -right, far: -left, low: top, high: bottom };
    case 'down':
      return { near: top, far: bottom, low: left, high: right };
    case 'up':
      return { near: -bottom, far: -top, low: left, high: right };
  }
}

/**
 * Returns the index of the box that an arrow key leads to, or -1 if there is none. Prefers a box straight
 * ahead, even if a box to the side is nearer.
 */
export function findNearestBox(
  from: Box,
  boxes: readonly Box[],
  direction: Direction,
  straightOnly = false,
): number {
  const start = turn(from, direction);
  let best = -1;
  let bestCost = Number.POSITIVE_INFINITY;
  boxes.forEach((box, index) => {
    const end = turn(box, direction);
    // A focused element is drawn a little larger, so its neighbours can overlap it. They still count as
    // lying beside it.
    if ((end.near + end.far) / 2 <= start.far || end.near <= start.near) return;
    const aside = Math.max(end.low - start.high, start.low - end.high);
    if (straightOnly && aside >= 0) return;
    const shift = Math.abs(end.low + end.high - start.low - start.high) / 2;
    const cost = Math.max(end.near - start.far, 0) + shift / 4 + (aside < 0 ? 0 : 10_000 + aside * 2);
    if (cost >= bestCost) return;
    best = index;
    bestCost = cost;
  });
  return best;
}
