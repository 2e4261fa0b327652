import { type ReactNode, useLayoutEffect, useMemo, useRef } from 'react';
import { useCardFocus } from '../../focus/useCardFocus';
import { CardBlock } from './CardBlock';
import type { CardEvents, CardKind, CardRecord } from './contracts';
import { resolveBlockSize, splitIntoBlocks } from './geometry';
import { useCardInput } from './useCardInput';
import { useViewport } from './useViewport';

interface CardListProps<T> {
  /** Must not change while the list is mounted. For another kind, give the list another `key`. */
  readonly kind: CardKind<T>;
  readonly records: readonly T[];
  /** When this changes, for example after a search, the list scrolls to its top. */
  readonly viewKey?: string | null;
  /** Must be the same object at every render. */
  readonly events: CardEvents;
  /** The card that gets the focus when the person enters the list. */
  readonly selectedId: string | null;
  /** The card that is being moved to another place with the arrow keys. */
  readonly movingId: string | null;
  /** The ids of the checked cards. Null unless the person is selecting several cards. */
  readonly chosenIds: ReadonlySet<string> | null;
  /** A hidden list keeps its cards. When it is shown again, it scrolls to the selected card. */
  readonly isHidden?: boolean;
  /** Stands above the cards. */
  readonly children?: ReactNode;
}

/** A scrolling list or grid in which every record is a card. A move of the focus redraws only two cards. */
export function CardList<T extends CardRecord>(props: CardListProps<T>) {
  const { kind, records, events, selectedId, movingId, chosenIds } = props;
  const { viewKey, isHidden = false, children } = props;
  const listRef = useRef<HTMLDivElement>(null);
  const rowById = useMemo(() => new Map(records.map(({ id }, row) => [id, row])), [records]);

  useLayoutEffect(() => {
    const list = listRef.current;
    if (!list || isHidden) return;
    list.scrollTop = 0;
    // When a search ends, the card that was found keeps the focus, and must stay in view.
    const { activeElement: focused } = document;
    if (focused instanceof HTMLElement && list.contains(focused)) kind.reveal(focused, list);
  }, [kind, isHidden, viewKey]);

  const { geometry, nearRows } = useViewport(listRef, { kind, records, events, isHidden });
  const { register, focusRow } = useCardFocus(listRef, {
    records,
    rowById,
    viewKey,
    movingId,
    isHidden,
    selectedId,
    isLaidOut: geometry.pitch > 0,
    reveal: kind.reveal,
  });
  const handlers = useCardInput({ events, rowById, movingId, focusRow, dragType: kind.dragType });

  const blockSize = resolveBlockSize(geometry.columnCount);
  const blocks = useMemo(() => splitIntoBlocks(records, blockSize), [records, blockSize]);
  const findRow = (id: string | null) => (id === null ? -1 : (rowById.get(id) ?? -1));

  return (
    <div ref={listRef} className={kind.listClass} hidden={isHidden} {...handlers}>
      {children}
      {blocks.map((block, index) => {
        const start = index * blockSize;
        // Returns -1 for a card of another block, so that this block isn't drawn again when the focus moves
        // there.
        const own = (row: number) => (row >= start && row < start + blockSize ? row - start : -1);
        const isNear = nearRows.start < start + blockSize && nearRows.end > start;
        return (
          <CardBlock
            key={start}
            kind={kind}
            register={register}
            records={block}
            height={Math.ceil(block.length / geometry.columnCount) * geometry.pitch}
            nearStart={isNear ? nearRows.start - start : 0}
            nearEnd={isNear ? nearRows.end - start : 0}
            selectedIndex={own(findRow(selectedId))}
            movingIndex={own(findRow(movingId))}
            chosenIds={chosenIds}
          />
        );
      })}
    </div>
  );
}
