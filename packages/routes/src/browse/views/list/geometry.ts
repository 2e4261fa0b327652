import type { RowRange } from './contracts';

/**
 * All cards of a list have the same size, so a card's position is calculated from its index, not measured.
 */
export interface ListGeometry {
  readonly columnCount: number;
  /** The distance from one line of cards to the next, in pixels. 0 until a card has been laid out. */
  readonly pitch: number;
  /** Where the first line of cards begins, in pixels from the top of the content. */
  readonly top: number;
}

export const unmeasured: ListGeometry = { columnCount: 1, pitch: 0, top: 0 };
export const noRows: RowRange = { start: 0, end: 0 };

const cardsPerBlock = 100;

/**
 * Returns how many cards a block holds. A block ends with a full line of cards, or the grid would have gaps.
 */
export const resolveBlockSize = (columnCount: number): number =>
  Math.ceil(cardsPerBlock / columnCount) * columnCount;

export function splitIntoBlocks<T>(records: readonly T[], blockSize: number): T[][] {
  return Array.from({ length: Math.ceil(records.length / blockSize) }, (_, index) =>
    records.slice(index * blockSize, (index + 1) * blockSize),
  );
}

/**
 * Returns the cards that are at least partly between `from` and `to`. Both are pixels from the top of the
 * content.
 */
export function resolveRowsBetween(geometry: ListGeometry, from: number, to: number): RowRange {
  const { columnCount, pitch, top } = geometry;
  if (pitch === 0) return noRows;
  return {
    start: Math.max(0, Math.floor((from - top) / pitch)) * columnCount,
    end: Math.max(0, Math.ceil((to - top) / pitch)) * columnCount,
  };
}

const toPixels = (length: string) => Number.parseFloat(length) || 0;

/** Reads the sizes that the style sheet gives to the first card. Null while the list is empty or hidden. */
export function measureList(list: HTMLElement): ListGeometry | null {
  const card = list.querySelector('[data-id]');
  if (!card?.parentElement || list.clientHeight === 0) return null;
  // The computed style has the normal size of the card, even while a focused poster is drawn larger.
  const { width, height } = getComputedStyle(card);
  const block = getComputedStyle(card.parentElement);
  const columnGap = toPixels(block.columnGap);
  return {
    columnCount: Math.round((toPixels(block.width) + columnGap) / (toPixels(width) + columnGap)) || 1,
    pitch: toPixels(height) + toPixels(block.rowGap),
    top: toPixels(getComputedStyle(list).paddingTop),
  };
}
