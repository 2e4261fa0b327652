import { useEffect, useEffectEvent } from 'react';
import { hasActionModalOverlayOpen } from '../keys/keyMeanings';
import { isFocusLost } from './focusable';

let isUsingKeys = false;
if (typeof window !== 'undefined') {
  window.addEventListener('keydown', () => (isUsingKeys = true), { capture: true });
  window.addEventListener('pointerdown', () => (isUsingKeys = false), { capture: true });
}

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
