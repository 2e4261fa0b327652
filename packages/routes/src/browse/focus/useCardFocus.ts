import { hasActionModalOverlayOpen, onAppEvent, useLostFocus } from '@qelvo/shell';
import { type RefObject, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import type { RevealCard } from './reveal';
import { isTypingInListSearch } from './searchBox';

interface CardFocusOptions {
  readonly records: readonly { readonly id: string }[];
  readonly rowById: ReadonlyMap<string, number>;
  /** When this changes, the list begins at its top. */
  readonly viewKey: string | null | undefined;
  readonly selectedId: string | null;
  readonly movingId: string | null;
  readonly isHidden: boolean;
  /** True when the cards have their final places, so that the list can scroll to the selected card. */
  readonly isLaidOut: boolean;
  readonly reveal: RevealCard;
}

function createCardRegistry() {
  const cards = new Map<string, HTMLElement>();
  let hasDroppedFocus = false;
  return {
    get: (id: string) => cards.get(id),
    register(card: HTMLElement) {
      const { id = '' } = card.dataset;
      cards.set(id, card);
      return () => {
        if (cards.get(id) === card) cards.delete(id);
        hasDroppedFocus ||= card === document.activeElement;
      };
    },
    /** Returns true once after a card's element was removed while it had the focus. */
    takeDroppedFocus() {
      const isDropped = hasDroppedFocus;
      hasDroppedFocus = false;
      return isDropped;
    },
  };
}

/**
 * Moves the keyboard focus among the cards of a list. The list also takes the focus when
 * "qelvo:focus-browse-content" is sent.
 */
export function useCardFocus(listRef: RefObject<HTMLElement | null>, options: CardFocusOptions) {
  const { records, rowById, viewKey, selectedId, movingId, isHidden, isLaidOut, reveal } = options;
  const [registry] = useState(createCardRegistry);

  function focusCard(id: string | null | undefined) {
    const card = id ? registry.get(id) : undefined;
    if (!card || !listRef.current) return;
    card.focus({ preventScroll: true });
    reveal(card, listRef.current);
  }

  const focusRow = (row: number) => focusCard(records[row]?.id);

  // When the selected card is gone, the focus goes to the card that is now in its row, or to the first card if
  // the list now begins at its top.
  const lastRow = useRef(0);
  const selectedRow = selectedId === null ? undefined : rowById.get(selectedId);
  useLayoutEffect(() => {
    lastRow.current = 0;
  }, [viewKey]);
  useLayoutEffect(() => {
    lastRow.current = selectedRow ?? lastRow.current;
  }, [selectedRow, viewKey]);

  // When the person comes back to a list, it scrolls to the card that was selected.
  const isInView = isLaidOut && !isHidden;
  const revealSelected = useEffectEvent(() => {
    const card = selectedId && registry.get(selectedId);
    if (card && listRef.current) reveal(card, listRef.current);
  });
  useLayoutEffect(() => {
    if (isInView) revealSelected();
  }, [isInView]);

  function takeFocus() {
    if (isHidden || hasActionModalOverlayOpen() || isTypingInListSearch()) return;
    if (movingId) focusCard(movingId);
    else focusRow(Math.min(lastRow.current, records.length - 1));
  }
  const answerFocusRequest = useEffectEvent(takeFocus);
  useLayoutEffect(() => onAppEvent('qelvo:focus-browse-content', () => answerFocusRequest()), []);
  useLostFocus(isInView && records.length > 0, takeFocus);

  // The list keeps the focus when the focused card is gone, for example after a search, and when React makes a
  // new element for it, because it has moved into another `CardBlock`.
  useLayoutEffect(() => {
    if (registry.takeDroppedFocus()) takeFocus();
  });

  // While the person moves a card, an arrow key focuses the neighbour, and the card takes the neighbour's
  // place. The card then gets the focus back, so that the next key moves it further.
  const followMovingCard = useEffectEvent(() => {
    if (listRef.current?.contains(document.activeElement)) focusCard(movingId);
  });
  const movingRow = movingId === null ? undefined : rowById.get(movingId);
  useLayoutEffect(() => {
    if (movingRow !== undefined) followMovingCard();
  }, [movingRow]);

  return { register: registry.register, focusRow };
}
