import { memo } from 'react';
import type { CardContentProps, CardKind, CardRecord } from './contracts';

export const menuTriggerClass = 'app-shell__more';

export interface SharedCardProps<T> {
  readonly kind: CardKind<T>;
  readonly register: (card: HTMLButtonElement) => () => void;
}

interface CardProps<T> extends SharedCardProps<T>, CardContentProps<T> {
  readonly isSelected: boolean;
  readonly isMoving: boolean;
}

function PlainCard<T extends CardRecord>(props: CardProps<T>) {
  const { kind, register, record, isNearView, isChosen, isSelected, isMoving } = props;
  const isBatchMode = isChosen !== null;
  return (
    <button
      type="button"
      ref={register}
      data-id={record.id}
      className={[kind.cardClass, isSelected && kind.selectedClass, isMoving && 'is-moving']
        .filter(Boolean)
        .join(' ')}
      aria-pressed={isChosen ?? undefined}
      draggable={!isBatchMode}
    >
      <kind.Content record={record} isNearView={isNearView} isChosen={isChosen} />
      {!isBatchMode && (
        // A `span`, because a button can't contain another button. On the keyboard, a long press of Enter
        // opens the menu.
        <span className={menuTriggerClass} aria-hidden="true">
          •••
        </span>
      )}
    </button>
  );
}

/**
 * The button that shows a record. It has no event handlers, because `useCardInput` handles all cards' events.
 */
export const Card = memo(PlainCard) as typeof PlainCard;
