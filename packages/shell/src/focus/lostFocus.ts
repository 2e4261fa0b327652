import { useEffect, useEffectEvent } from 'react';
import { hasActionModalOverlayOpen } from '../keys/keyMeanings';

let isUsingKeys = false;
if (typeof window !== 'undefined') {
  window.addEventListener('keydown', () => (isUsingKeys = true), { capture: true });
  window.addEventListener('pointerdown', () => (isUsingKeys = false), { capture: true });
}

/**
 * Returns true when no visible element has the focus. An element that was hidden a moment ago still counts as
 * focused for the browser, until the window is drawn again.
 */
const isFocusLost = () =>
  document.activeElement === document.body || document.activeElement?.closest('[hidden]') != null;

/**
 * Calls `takeFocus` when `isReady` becomes true while no element has the focus. Does so only if the last
 * input was a key and not a click.
 */
export function useLostFocus(isReady: boolean, takeFocus: () => void) {
  const take = useEffectEvent(takeFocus);
  useEffect(() => {
    if (isReady && isUsingKeys && isFocusLost() && !hasActionModalOverlayOpen()) take();
  }, [isReady]);
}
