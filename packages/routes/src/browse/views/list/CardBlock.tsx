import { memo } from 'react';
import { Card, type SharedCardProps } from './Card';
import type { CardRecord } from './contracts';
import { useLagging } from './useLagging';

interface CardBlockProps<T> extends SharedCardProps<T> {
  readonly records: readonly T[];
  /** The room that it takes while it is out of view and not laid out. */
  readonly height: number;
  /** These four count from the block's first card. */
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
  // Which cards there are never lags: the focus may be sent to any of them.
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

/** A longer list is cut into new blocks, but most of them hold the records that they held before. */
function isSameBlock<T>({ records: before, ...last }: CardBlockProps<T>, next: CardBlockProps<T>) {
  const { records } = next;
  return (
    (Object.keys(last) as (keyof typeof last)[]).every((key) => last[key] === next[key]) &&
    (before === records ||
      (before.length === records.length && before.every((record, index) => record === records[index])))
  );
}

/** About a hundred cards, which the browser skips as one while they are out of view. */
export const CardBlock = memo(PlainCardBlock, isSameBlock) as typeof PlainCardBlock;
