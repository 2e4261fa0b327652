import { createStore, type Direction, type Store, updateStore } from '@qelvo/shell';
import type { FullGuideState } from '../fullGuide';
import { type Programme, resolveProgramIndexForTime } from '../programmes';
import { findCell } from './cells';
import {
  resolveBlock,
  resolveFirstScrollLeft,
  resolveScrollLeft,
  resolveScrollTop,
  resolveTimeInView,
  toOffset,
} from './geometry';
import { channelIndex, type GuideCell, isDuplicateMove, resolveMove, type VerticalMove } from './moves';

export interface GuideSelection extends GuideCell {
  /** The programme that the header shows, also while the focus is on the channel's name. */
  readonly programmeIndex: number;
}

export type GridFocus = ReturnType<typeof createGridFocus>;

const noProgrammes: readonly Programme[] = [];

export function selectProgrammes(state: FullGuideState, row: number): readonly Programme[] {
  const channel = state.fullEpgChannels[row];
  return (channel && state.programmesByChannelId.get(channel.id)) ?? noProgrammes;
}

/** Remembers which cell of the guide is selected, focuses it and scrolls to it. */
export function createGridFocus(guide: Store<FullGuideState>, getGrid: () => HTMLElement | null) {
  const selection = createStore<GuideSelection>({ row: 0, index: 0, programmeIndex: 0 });
  let lastProgrammeStart: number | null = null;
  let lastVerticalMove: VerticalMove | null = null;
  /** False until `anchor` has found a programme to start at, or the person has used the grid. */
  let isAnchored = false;

  const listProgrammes = (row: number) => selectProgrammes(guide.get(), row);
  const resolveActiveTimeCursorStartAt = (grid: HTMLElement) =>
    lastProgrammeStart ?? resolveTimeInView(guide.get().day, grid);

  function findBlock({ row, index }: GuideCell) {
    const programme = listProgrammes(row)[index];
    return programme ? resolveBlock(guide.get().day, programme) : null;
  }

  function select(grid: HTMLElement, { row, index }: GuideCell) {
    const programmes = listProgrammes(row);
    lastProgrammeStart = programmes[index]?.start ?? lastProgrammeStart;
    const programmeIndex =
      index === channelIndex
        ? resolveProgramIndexForTime(programmes, resolveActiveTimeCursorStartAt(grid))
        : index;
    updateStore(selection, { row, index, programmeIndex });
  }

  function focus(grid: HTMLElement, cell: GuideCell) {
    select(grid, cell);
    findCell(grid, cell)?.focus({ preventScroll: true });
  }

  function reveal(grid: HTMLElement, cell: GuideCell) {
    const block = findBlock(cell);
    const left = block ? resolveScrollLeft(grid, block) : grid.scrollLeft;
    grid.scrollTo({ left, top: resolveScrollTop(grid, cell.row) });
  }

  /**
   * Scrolls to the programme on air in the first row that has programmes, and returns its cell. If a row
   * above that one is still loading, scrolls to row 0 for now.
   */
  function anchor(grid: HTMLElement) {
    const { fullEpgChannels, loadingChannelIds, day } = guide.get();
    const found = fullEpgChannels.findIndex(
      ({ id }, row) => loadingChannelIds.has(id) || listProgrammes(row).length > 0,
    );
    isAnchored = listProgrammes(found).length > 0;
    const row = isAnchored ? found : 0;
    const cell = { row, index: resolveProgramIndexForTime(listProgrammes(row), Date.now()) };
    const left = resolveFirstScrollLeft(grid, toOffset(day, Date.now()), findBlock(cell));
    grid.scrollTo({ left, top: resolveScrollTop(grid, row) });
    return cell;
  }

  /** Returns a function that calls `step`, but does nothing while the grid has no rows. */
  const withGrid =
    <Args extends unknown[]>(step: (grid: HTMLElement, ...args: Args) => void) =>
    (...args: Args) => {
      const grid = getGrid();
      if (grid && guide.get().fullEpgChannels.length > 0) step(grid, ...args);
    };

  return {
    selection,

    /** To be called when the person scrolls or presses a key. The grid then no longer scrolls by itself. */
    noteInput() {
      isAnchored = true;
    },

    /** To be called after new channels or programmes are drawn, which may have replaced the focused cell. */
    settle: withGrid((grid) => {
      const hasFocus = document.activeElement === document.body || grid.contains(document.activeElement);
      let cell: GuideCell = selection.get();
      if (!isAnchored || cell.row >= guide.get().fullEpgChannels.length) cell = anchor(grid);
      else if (cell.index === 0 && listProgrammes(cell.row)[0]?.start !== lastProgrammeStart) {
        cell = {
          row: cell.row,
          index: resolveProgramIndexForTime(
            listProgrammes(cell.row),
            resolveActiveTimeCursorStartAt(grid),
            'forward',
          ),
        };
      }
      if (hasFocus) focus(grid, cell);
      else select(grid, cell);
    }),

    resume: withGrid((grid) => {
      focus(grid, selection.get());
      reveal(grid, selection.get());
    }),

    /**
     * Focuses the cell under the pointer. Doesn't scroll, because the cell would move away and a click would
     * hit another cell.
     */
    point: withGrid((grid, cell: GuideCell) => {
      isAnchored = true;
      if (findCell(grid, cell) !== document.activeElement) focus(grid, cell);
    }),

    move: withGrid((grid, direction: Direction) => {
      if (direction === 'up' || direction === 'down') {
        const move = { direction, atMs: performance.now() };
        if (isDuplicateMove(lastVerticalMove, move)) return;
        lastVerticalMove = move;
      }
      const rows = { rowCount: guide.get().fullEpgChannels.length, listProgrammes };
      const target = resolveMove(rows, selection.get(), direction, resolveActiveTimeCursorStartAt(grid));
      if (!target) return;
      // `reveal` comes first because it measures the grid. After `focus` has changed the page, the browser
      // would have to lay the page out again before it could measure.
      reveal(grid, target);
      focus(grid, target);
    }),
  };
}
