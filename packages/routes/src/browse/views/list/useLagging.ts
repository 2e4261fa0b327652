import { useEffect, useState } from 'react';
import { flushSync } from 'react-dom';

/**
 * Returns `value`. While `mayLag` returns true, a new value is returned a little later, in a task that draws
 * only this component. So a change to hundreds of cards doesn't delay the response to a key press.
 */
export function useLagging<T>(value: T, mayLag: (shown: T) => boolean): T {
  const [shown, setShown] = useState(value);
  const isLagging = shown !== value && mayLag(shown);
  if (shown !== value && !isLagging) setShown(value);

  useEffect(() => {
    if (!isLagging) return;
    // Without `flushSync`, React would draw all the waiting components in one task again.
    const timer = setTimeout(() => flushSync(() => setShown(value)));
    return () => clearTimeout(timer);
  }, [isLagging, value]);

  return isLagging ? shown : value;
}
