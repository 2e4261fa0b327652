import {
  consumeModalKeyboardEvent,
  createStore,
  isEditableElement,
  onAppEvent,
  resolveDirectionFromKeyboard,
  updateStore,
  useStore,
} from '@qelvo/shell';
import {
  type CSSProperties,
  type KeyboardEvent,
  type MouseEvent,
  type PointerEvent,
  type RefObject,
  useCallback,
  useEffect,
  useLayoutEffect,
  useState,
} from 'react';
import { useBrowse } from '../../useBrowse';
import { readCell } from './cells';
import { useClock } from './clock';
import { GuideRows } from './GuideRows';
import { type GridView, resolveGridView, SIDEBAR_W, toOffset } from './geometry';
import type { GridFocus } from './gridFocus';
import { channelIndex, type GuideCell } from './moves';
import { TimeAxis } from './TimeAxis';

/** More channels are loaded when fewer rows than this are left below the view. */
const spareRows = 12;

interface GuideGridProps {
  readonly gridRef: RefObject<HTMLDivElement | null>;
  readonly focus: GridFocus;
  onActivate(cell: GuideCell): void;
}

/** The guide's scroll area. It handles the keys and the pointer for all its cells. */
export function GuideGrid({ gridRef, focus, onActivate }: GuideGridProps) {
  const { fullGuide, items } = useBrowse();
  const guide = useStore(fullGuide.state, (state) => state);
  const { day, fullEpgChannels: channels } = guide;
  const rowCount = channels.length;
  const clock = useClock();
  const [view] = useState(() => createStore<GridView>({ firstRow: 0, lastRow: 0, edgeTime: day.start }));

  const handleGuideScroll = useCallback(() => {
    if (!gridRef.current || rowCount === 0) return;
    const shown = resolveGridView(day, gridRef.current);
    updateStore(view, shown);
    fullGuide.showRows(shown.firstRow, shown.lastRow);
    if (shown.lastRow + spareRows >= rowCount) void items.loadMoreItems();
  }, [gridRef, fullGuide, items, view, day, rowCount]);

  useEffect(() => {
    // The observer also calls `handleGuideScroll` once when it starts.
    const observer = new ResizeObserver(handleGuideScroll);
    if (gridRef.current) observer.observe(gridRef.current);
    return () => observer.disconnect();
  }, [gridRef, handleGuideScroll]);

  useLayoutEffect(() => {
    if (guide.fullEpgChannels.length > 0) focus.settle();
  }, [focus, guide]);

  useEffect(() => onAppEvent('qelvo:focus-browse-content', focus.resume), [focus]);

  function handleKeyDown(event: KeyboardEvent) {
    const direction = resolveDirectionFromKeyboard(event);
    if (event.altKey || event.ctrlKey || event.metaKey) return;
    focus.noteInput();
    if (!direction && event.key !== 'Enter') return;
    consumeModalKeyboardEvent(event);
    const cell = readCell(event.target);
    if (!cell) focus.resume();
    else if (direction) focus.move(direction);
    // `repeat` is true while the Enter key that opened the guide is still held down.
    else if (!event.repeat) onActivate(cell);
  }

  // Handles `pointermove`, because `pointerover` is also sent when the keys scroll the grid under a resting
  // pointer.
  function handlePointer(event: PointerEvent) {
    const cell = readCell(event.target);
    const isTyping = event.type === 'pointermove' && isEditableElement(document.activeElement);
    if (cell && !isTyping) focus.point(cell);
    else if (event.type === 'pointerdown') focus.noteInput();
  }

  function handleClick({ target }: MouseEvent) {
    const cell = readCell(target);
    if (cell && cell.index !== channelIndex) onActivate(cell);
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the events are those of the buttons inside
    <div
      ref={gridRef}
      className="tv-guide__grid"
      style={{ '--tv-guide-width': `${SIDEBAR_W + toOffset(day, day.stop)}px` } as CSSProperties}
      tabIndex={-1}
      aria-busy={guide.allGuideLoadState === 'loading'}
      onKeyDown={handleKeyDown}
      onPointerMove={handlePointer}
      onPointerDown={handlePointer}
      onClick={handleClick}
      onWheel={focus.noteInput}
      onScroll={handleGuideScroll}
    >
      <TimeAxis day={day} clock={clock} rowCount={rowCount} />
      <GuideRows channels={channels} selection={focus.selection} view={view} clock={clock} />
    </div>
  );
}
