import { onAppEvent } from '@qelvo/shell';
import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { cardClass, type SectionKey } from './contracts';

interface SectionFocusOptions {
  readonly resultsRef: RefObject<HTMLElement | null>;
  readonly hasCards: boolean;
  readonly expandedSection: SectionKey | null;
  readonly onExpand: (key: SectionKey | null) => void;
}

/** Answers the shell's requests for the focus and for Back, and takes the focus along when the sections change. */
export function useSectionFocus({ resultsRef, hasCards, expandedSection, onExpand }: SectionFocusOptions) {
  const lastFocusedId = useRef<string | null>(null);
  /** Only when the person expands or collapses: a section that typing collapses must leave the focus in the box. */
  const isFocusDue = useRef(false);

  function expand(key: SectionKey | null) {
    isFocusDue.current = true;
    onExpand(key);
  }

  const takeFocus = useEffectEvent(() => {
    const find = (selector: string) => resultsRef.current?.querySelector<HTMLElement>(selector);
    (find(`[data-focus-id="${lastFocusedId.current}"]`) ?? find(`.${cardClass}`))?.focus();
  });

  const answerBack = useEffectEvent((request: Event) => {
    if (!expandedSection) return;
    request.preventDefault();
    expand(null);
  });

  useEffect(() => onAppEvent('qelvo:focus-browse-content', () => takeFocus()), []);
  useEffect(() => onAppEvent('qelvo:content-back-request', (_, request) => answerBack(request)), []);
  useLayoutEffect(() => {
    if (isFocusDue.current) takeFocus();
    isFocusDue.current = false;
  }, [expandedSection]);
  // After Back from a card's page nothing has the focus, and the cards come too late for the shell's request.
  useLayoutEffect(() => {
    if (hasCards && document.activeElement === document.body) takeFocus();
  }, [hasCards]);

  return {
    expand,
    /** The focus returns to this card from now on. */
    remember(focusId: string) {
      lastFocusedId.current = focusId;
    },
  };
}
