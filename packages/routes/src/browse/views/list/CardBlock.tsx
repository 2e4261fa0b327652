import { memo } from 'react';
import { Card, type SharedCardProps } from './Card';
import type { CardRecord } from './contracts';
import { useLagging } from './useLagging';

interface CardBlockProps<T> extends SharedCardProps<T> {
  readonly records: readonly T[];
  /**
   * The block's height in pixels, or 0 while unknown. The browser needs it to skip the layout of a block out
   * of view.
   */
  readonly height: number;
  /** `nearStart`, `nearEnd`, `selectedIndex` and `movingIndex` count from the block's first card. */
  readonly nearStart: number;
  readonly nearEnd: number;
  readonly selectedIndex: number;
  readonly movingIndex: number;
  readonly chosenIds: ReadonlySet<string> | null;
}

const hasSameIds = (first: readonly CardRecord[], second: readonly CardRecord[]) =>
  first.length === second.length && first.every(({ id }, index) => id === second[index]?.id);

function PlainCardBlock<T extends CardRecord>(props: CardBlockProps<T>) {
  const { records, height, nearStart, nearEnd, selectedIndex, movingIndex, chosenIds, ...shared } = props;
  const isOutOfView = height > 0 && nearEnd <= nearStart;
  // A block out of view is updated a little later, but at once when cards are added or removed, because the
  // focus may move to a new card.
  const shownRecords = useLagging(records, (shown) => isOutOfView && hasSameIds(shown, records));
  const shownChosenIds = useLagging(chosenIds, () => isOutOfView);
  return (
    <div className="app-shell__card-block" style={height > 0 ? { height } : undefined}>
      {shownRecords.map((record, index) => (
        <Card
          key={record.id}
          {...shared}
          record={record}
          isNearView={index >= nearStart && index < nearEnd}
          isSelected={index === selectedIndex}
          isMoving={index === movingIndex}
          isChosen={shownChosenIds ? shownChosenIds.has(record.id) : null}
        />
      ))}
    </div>
  );
}

/**
 * When the list grows, every block gets a new `records` array, but most arrays hold the same records as
 * before.
 */
function isSameBlock<T>({ records: before, ...last }: CardBlockProps<T>, next: CardBlockProps<T>) {
  const { records } = next;
  return (
    (Object.keys(last) as (keyof typeof last)[]).every((key) => last[key] === next[key]) &&
    (before === records ||
      (before.length === records.length && before.every((record, index) => record === records[index])))
  );
}

/** About a hundred cards. The browser neither lays out nor paints the block while it is out of view. */
export const CardBlock = memo(PlainCardBlock, isSameBlock) as typeof PlainCardBlock;
