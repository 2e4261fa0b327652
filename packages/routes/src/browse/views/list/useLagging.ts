import { useEffect, useState } from 'react';
import { flushSync } from 'react-dom';

/**
 * Returns `value`. If `mayLag` returns true, a new value is returned a moment later, so that a key press
 * needn't wait until hundreds of cards are drawn.
 */
export function useLagging<T>(value: T, mayLag: (shown: T) => boolean): T {
  const [shown, setShown] = useState(value);
  const isLagging = shown !== value && mayLag(shown);
  if (shown !== value && !isLagging) setShown(value);

  useEffect(() => {
    if (!isLagging) return;
    // Without `flushSync`, React would draw all waiting components together, in one long task.
    const timer = setTimeout(() => flushSync(() => setShown(value)));
    return () => clearTimeout(timer);
  }, [isLagging, value]);

  return isLagging ? shown : value;
}
