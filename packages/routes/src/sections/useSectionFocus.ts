import { onAppEvent, sendAppEvent, useLostFocus } from '@qelvo/shell';
import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { type Card, cardClass, type PageName, type SectionKey } from './contracts';
import { buildFocusId, type Place, type Row } from './rows';

interface SectionFocusOptions {
  readonly page: PageName;
  readonly resultsRef: RefObject<HTMLElement | null>;
  readonly rows: readonly Row<Card>[];
  readonly isLoading: boolean;
  readonly expandedSection: SectionKey | null;
  readonly onExpand: (key: SectionKey | null) => void;
}

/** The card by which each page was left. The page itself is gone until Back leads to it again. */
const exits = new Map<PageName, { readonly key: SectionKey; readonly cardId: string }>();

/** Where that card stands now, or else the first of its section. It is told once. */
function takeExitFocusId(page: PageName, rows: readonly Row<Card>[]) {
  const exit = exits.get(page);
  exits.delete(page);
  const row = rows.find(({ key }) => key === exit?.key);
  if (!row) return null;
  return buildFocusId(
    page,
    row.key,
    Math.max(
      row.shown.findIndex(({ id }) => id === exit?.cardId),
      0,
    ),
  );
}

/** Answers the shell's requests for the focus and for Back, and takes the focus along when the sections change. */
export function useSectionFocus(options: SectionFocusOptions) {
  const { page, resultsRef, rows, isLoading, expandedSection, onExpand } = options;
  const hasCards = rows.length > 0;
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
  const returnToExit = useEffectEvent(() => {
    const focusId = takeExitFocusId(page, rows);
    if (document.activeElement !== document.body) return;
    lastFocusedId.current = focusId ?? lastFocusedId.current;
    takeFocus();
  });
  useLayoutEffect(() => {
    if (hasCards) returnToExit();
  }, [hasCards]);
  // History is where Back ends, also when it has no card.
  useLostFocus(page === 'history' && !isLoading && !hasCards, () => sendAppEvent('qelvo:focus-sidebar'));

  return {
    expand,
    /** The focus returns to this card from now on; for "Show More", to the section's first. */
    remember({ key, shown }: Row<Card>, place: Place) {
      lastFocusedId.current = buildFocusId(page, key, place === 'more' ? 0 : place);
      const card = place !== 'more' && shown[place];
      if (card) exits.set(page, { key, cardId: card.id });
    },
  };
}
