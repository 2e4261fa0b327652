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
 * For a view that replaces the one with the focus: takes the focus when the view is ready. It does so only if
 * the last input was a key, and never takes the focus from another element.
 */
export function useLostFocus(isReady: boolean, takeFocus: () => void) {
  const take = useEffectEvent(takeFocus);
  useEffect(() => {
    if (isReady && isUsingKeys && isFocusLost() && !hasActionModalOverlayOpen()) take();
  }, [isReady]);
}
