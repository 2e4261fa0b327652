import type { Direction } from '@qelvo/shell';
import {
  cardClass,
  type PageName,
  playlistFirstLibrarySectionOrder,
  type SectionKey,
  type Sections,
  sectionDetails,
  showMoreClass,
} from './contracts';

export interface Row<Entry> {
  readonly key: SectionKey;
  readonly shown: readonly Entry[];
  readonly hasMore: boolean;
}

/** A place in a row: the position of a card, or the row's "Show More" tile. */
export type Place = number | 'more';

/** For each arrow key, the selector of the next card or "Show More" tile. Undefined when there is none. */
export type ArrowTargets = Readonly<Record<Direction, string | undefined>>;

/**
 * Returns the first cards of every section that has any. While a section is expanded, returns only that
 * section, with all its cards.
 */
export function listRows<Entry>(
  sections: Sections<Entry>,
  expandedSection: SectionKey | null,
  previewLimit: number,
): Row<Entry>[] {
  const limit = expandedSection ? Number.POSITIVE_INFINITY : previewLimit;
  return (expandedSection ? [expandedSection] : playlistFirstLibrarySectionOrder)
    .filter((key) => sections[key].length > 0)
    .map((key) => ({ key, shown: sections[key].slice(0, limit), hasMore: sections[key].length > limit }));
}

export const buildFocusId = (page: PageName, key: SectionKey, place: Place) =>
  `${page}-${sectionDetails[key].type}-${place}`;

export function resolveArrowTargets(
  page: PageName,
  rows: readonly Row<unknown>[],
  row: Row<unknown>,
  place: Place,
): ArrowTargets {
  const select = ({ key }: Row<unknown>, target: Place) =>
    `.${target === 'more' ? showMoreClass : cardClass}[data-focus-id="${buildFocusId(page, key, target)}"]`;
  const position = place === 'more' ? row.shown.length : place;

  function selectBeside(target: number) {
    if (target === row.shown.length && row.hasMore) return select(row, 'more');
    return target >= 0 && target < row.shown.length ? select(row, target) : undefined;
  }

  function resolveAdjacentSectionSelector(other: Row<unknown> | undefined) {
    if (!other) return undefined;
    if (place === 'more' && other.hasMore) return select(other, 'more');
    return select(other, Math.min(position, other.shown.length - 1));
  }

  const rowIndex = rows.indexOf(row);
  return {
    left: selectBeside(position - 1),
    right: selectBeside(position + 1),
    up: resolveAdjacentSectionSelector(rows[rowIndex - 1]),
    down: resolveAdjacentSectionSelector(rows[rowIndex + 1]),
  };
}
