import { onAppEvent, sendAppEvent, useLostFocus } from '@qelvo/shell';
import { useEffect, useEffectEvent, useRef } from 'react';

/**
 * While `isEmpty` is true, the list has no card that could take the focus, so the header has it instead. When
 * the list has cards again, it takes the focus back, unless the person has moved it.
 */
export function useHeaderFocus(isEmpty: boolean) {
  const holder = useRef<Element>(null);

  function takeFocus() {
    if (document.activeElement !== document.body) return;
    sendAppEvent('qelvo:focus-header');
    holder.current = document.activeElement;
  }
  const answerFocusRequest = useEffectEvent(takeFocus);

  useLostFocus(isEmpty, takeFocus);
  useEffect(() => {
    if (!isEmpty) return;
    // After the last card is deleted, the dialog sends the focus to the list.
    const stop = onAppEvent('qelvo:focus-browse-content', () => answerFocusRequest());
    return () => {
      stop();
      const { activeElement } = document;
      if (activeElement === holder.current && activeElement instanceof HTMLElement) activeElement.blur();
      holder.current = null;
    };
  }, [isEmpty]);
}
