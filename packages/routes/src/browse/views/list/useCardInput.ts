import {
  consumeModalKeyboardEvent,
  type Direction,
  isActivationEvent,
  resolveDirectionFromKeyboard,
  sendAppEvent,
} from '@qelvo/shell';
import { type DOMAttributes, type DragEvent, type SyntheticEvent, useEffect, useMemo, useRef } from 'react';
import { resolveDirectionalNavigationAction } from '../../focus/listKeys';
import { menuTriggerClass } from './Card';
import type { CardEvents } from './contracts';
import { createLongPress } from './longPress';

interface CardInputOptions {
  readonly events: CardEvents;
  readonly rowById: ReadonlyMap<string, number>;
  readonly movingId: string | null;
  readonly dragType: string;
  focusRow(row: number): void;
}

const findAround = ({ target }: SyntheticEvent, selector: string) =>
  target instanceof Element ? target.closest<HTMLElement>(selector) : null;

const findCardId = (event: SyntheticEvent) => findAround(event, '[data-id]')?.dataset.id ?? null;

const isOnMenuTrigger = (event: SyntheticEvent) => findAround(event, `.${menuTriggerClass}`) !== null;

/** The event handlers of a list's element. They handle the events of all its cards. */
export function useCardInput(options: CardInputOptions): DOMAttributes<HTMLElement> {
  const { events, rowById, movingId, dragType, focusRow } = options;
  const isClickSuppressed = useRef(false);
  const longPress = useMemo(() => createLongPress(events.menu), [events]);
  useEffect(() => longPress.cancel, [longPress]);

  const onCard =
    <Event extends SyntheticEvent>(handle: (event: Event, id: string, row: number) => void) =>
    (event: Event) => {
      const id = findCardId(event);
      if (id !== null) handle(event, id, rowById.get(id) ?? 0);
    };

  function move(direction: Direction, row: number) {
    const action = resolveDirectionalNavigationAction(direction, row, rowById.size);
    if (action.type === 'move') focusRow(action.row);
    else if (action.type === 'focus-header') sendAppEvent('qelvo:focus-header');
    else if (action.type === 'leave-left') events.leave();
  }

  const isOwnDrag = (event: DragEvent) => event.dataTransfer.types.includes(dragType);

  /** Some systems send a click right after a drag, so clicks count again only in the next task. */
  const allowClicksSoon = () =>
    setTimeout(() => {
      isClickSuppressed.current = false;
    });

  return {
    onFocus: onCard((_event, id, row) => events.focus(id, row)),
    onBlur: longPress.cancel,

    onKeyDown: onCard((event, id, row) => {
      if (event.altKey || event.ctrlKey || event.metaKey) return;
      const direction = resolveDirectionFromKeyboard(event);
      if (direction) {
        consumeModalKeyboardEvent(event);
        move(direction, row);
      } else if (isActivationEvent(event)) {
        // Otherwise the browser would click the card at once, and a long press would be impossible.
        consumeModalKeyboardEvent(event);
        if (!event.repeat && !events.claimsActivation(id)) longPress.press(id);
      }
    }),

    onKeyUp: onCard((event, id) => {
      if (!isActivationEvent(event)) return;
      consumeModalKeyboardEvent(event);
      if (longPress.release(id)) events.activate(id);
    }),

    onMouseDown(event) {
      // During a move, the moving card takes the place of the card that gets the focus. If that happened while
      // the mouse button is pressed, the button would be released over another card, and there would be no
      // click.
      if (movingId !== null) event.preventDefault();
    },

    onClick: onCard((event, id) => {
      if (isClickSuppressed.current) return;
      longPress.cancel();
      if (isOnMenuTrigger(event)) events.menu(id);
      else if (!events.claimsActivation(id)) events.activate(id);
    }),

    onContextMenu: onCard((event, id) => {
      event.preventDefault();
      events.menu(id);
    }),

    onPointerOver: (event) => events.hover?.(findCardId(event)),
    onPointerLeave: () => events.hover?.(null),

    onDragStart: onCard(({ dataTransfer }, id) => {
      isClickSuppressed.current = true;
      dataTransfer.effectAllowed = 'move';
      dataTransfer.setData(dragType, id);
      events.pick(id);
    }),

    onDragOver: onCard((event) => {
      if (!isOwnDrag(event)) return;
      event.preventDefault();
      event.dataTransfer.dropEffect = 'move';
    }),

    onDrop: onCard((event, id) => {
      if (!isOwnDrag(event)) return;
      event.preventDefault();
      events.drop(id);
      // If a card is dropped into another `CardBlock`, React replaces its element and `onDragEnd` is never
      // called.
      allowClicksSoon();
    }),

    onDragEnd() {
      events.pick(null);
      allowClicksSoon();
    },
  };
}
