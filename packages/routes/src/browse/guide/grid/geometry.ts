import type { TimeSpan } from '../programmes';

// In pixels; guide.css has the same sizes.
const PX_PER_MIN = 8.4;
export const CH_HEIGHT = 72;
const TIMELINE_H = 48;
export const SIDEBAR_W = 220;
const blockGap = 2;
const narrowestBlock = 30;
const nowMargin = 60;
const verticalMargin = 16;
const horizontalMargin = 12;

const pxPerMs = PX_PER_MIN / 60_000;

type Viewport = Pick<Element, 'scrollLeft' | 'scrollTop' | 'clientWidth' | 'clientHeight'>;

export const toOffset = (day: TimeSpan, time: number) => (time - day.start) * pxPerMs;

/**
 * Returns a time near the left edge of the view. Until a programme has had the focus, the arrow keys look for
 * programmes at this time.
 */
export const resolveTimeInView = (day: TimeSpan, { scrollLeft }: Viewport) =>
  day.start + (scrollLeft + SIDEBAR_W) / pxPerMs;

/** A programme that runs past midnight is cut at midnight. */
export function resolveBlock(day: TimeSpan, { start, stop }: TimeSpan) {
  const left = toOffset(day, Math.max(start, day.start));
  const right = toOffset(day, Math.min(stop, day.stop));
  return { left, width: Math.max(narrowestBlock, right - left - blockGap) };
}

type Block = ReturnType<typeof resolveBlock>;

/**
 * Returns the `scrollTop` that puts the row in the middle. If the row is already well inside the view,
 * returns the current `scrollTop`.
 */
export function resolveScrollTop({ scrollTop, clientHeight }: Viewport, row: number) {
  const height = clientHeight - TIMELINE_H;
  const top = row * CH_HEIGHT;
  const isInside =
    top >= scrollTop + verticalMargin && top + CH_HEIGHT <= scrollTop + height - verticalMargin;
  return isInside ? scrollTop : Math.max(0, top + (CH_HEIGHT - height) / 2);
}

/** Scrolls as little as possible. If the block is wider than the view, shows its start. */
export function resolveScrollLeft({ scrollLeft, clientWidth }: Viewport, { left, width }: Block) {
  const showingStart = Math.max(0, left - horizontalMargin);
  const overhang = left + width - (scrollLeft + clientWidth - SIDEBAR_W);
  if (left < scrollLeft) return showingStart;
  return overhang > 0 ? Math.min(showingStart, scrollLeft + overhang + horizontalMargin) : scrollLeft;
}

/** The guide opens at the start of the programme on air, but always with the current time in view. */
export function resolveFirstScrollLeft({ clientWidth }: Viewport, nowOffset: number, block: Block | null) {
  const wanted = Math.min(nowOffset - nowMargin, block ? block.left - horizontalMargin : nowOffset);
  return Math.max(0, wanted, nowOffset + nowMargin - (clientWidth - SIDEBAR_W));
}

/** The part of the grid that is in view. */
export interface GridView {
  readonly firstRow: number;
  readonly lastRow: number;
  /** The time at the right edge of the channel column, where the visible programmes begin. */
  readonly edgeTime: number;
}

export const resolveGridView = (
  day: TimeSpan,
  { scrollLeft, scrollTop, clientHeight }: Viewport,
): GridView => ({
  firstRow: Math.floor(scrollTop / CH_HEIGHT),
  lastRow: Math.floor((scrollTop + clientHeight - TIMELINE_H) / CH_HEIGHT),
  edgeTime: day.start + scrollLeft / pxPerMs,
});
