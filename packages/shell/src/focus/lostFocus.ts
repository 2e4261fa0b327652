import { useEffect, useEffectEvent } from 'react';
import { hasActionModalOverlayOpen } from '../keys/keyMeanings';

let isUsingKeys = false;
if (typeof window !== 'undefined') {
  window.addEventListener('keydown', () => (isUsingKeys = true), { capture: true });
  window.addEventListener('pointerdown', () => (isUsingKeys = false), { capture: true });
}

/** An element that was hidden a moment ago still counts as focused, until the window is drawn. */
const isFocusLost = () =>
  document.activeElement === document.body || document.activeElement?.closest('[hidden]') != null;

/**
 * For a view that comes in the place of the one that had the focus: once it is ready, it takes the focus over.
 * Only after a key, since with the mouse nobody misses the focus, and never from an element that has it.
 */
export function useLostFocus(isReady: boolean, takeFocus: () => void) {
  const take = useEffectEvent(takeFocus);
  useEffect(() => {
    if (isReady && isUsingKeys && isFocusLost() && !hasActionModalOverlayOpen()) take();
  }, [isReady]);
}
