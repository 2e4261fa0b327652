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

/**
 * The card that was opened last on each screen. The map is outside the hook, because a screen is unmounted
 * when one of its cards is opened.
 */
const exits = new Map<PageName, { readonly key: SectionKey; readonly cardId: string }>();

/**
 * Removes the screen's card from `exits` and returns its focus id. If the card is gone, returns the id of its
 * section's first card, or null if the section is gone too.
 */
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

/**
 * Focuses a card when `qelvo:focus-browse-content` is sent, and after a section was expanded or collapsed.
 * Back collapses the expanded section.
 */
export function useSectionFocus(options: SectionFocusOptions) {
  const { page, resultsRef, rows, isLoading, expandedSection, onExpand } = options;
  const hasCards = rows.length > 0;
  const lastFocusedId = useRef<string | null>(null);
  /**
   * True when the person has just expanded or collapsed a section. Typing in the search box can also collapse
   * a section, but must not move the focus.
   */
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
  // When the person comes back to this screen, `qelvo:focus-browse-content` is sent before the cards are
  // shown. So a card gets the focus only here.
  const returnToExit = useEffectEvent(() => {
    const focusId = takeExitFocusId(page, rows);
    if (document.activeElement !== document.body) return;
    lastFocusedId.current = focusId ?? lastFocusedId.current;
    takeFocus();
  });
  useLayoutEffect(() => {
    if (hasCards) returnToExit();
  }, [hasCards]);
  // An empty History has no card to focus, so the focus goes to the sidebar.
  useLostFocus(page === 'history' && !isLoading && !hasCards, () => sendAppEvent('qelvo:focus-sidebar'));

  return {
    expand,
    /**
     * Remembers the pressed card, which later gets the focus again. For "Show More", remembers the section's
     * first card.
     */
    remember({ key, shown }: Row<Card>, place: Place) {
      lastFocusedId.current = buildFocusId(page, key, place === 'more' ? 0 : place);
      const card = place !== 'more' && shown[place];
      if (card) exits.set(page, { key, cardId: card.id });
    },
  };
}
