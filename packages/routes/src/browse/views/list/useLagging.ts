import { useEffect, useState } from 'react';
import { flushSync } from 'react-dom';

/**
 * While `mayLag` returns true, a new value is shown only in a later task, which draws this component alone.
 * A change to hundreds of cards then doesn't delay the answer to a key.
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
