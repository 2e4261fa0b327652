import { useEffect, useState } from 'react';
import { flushSync } from 'react-dom';

/**
 * While `mayLag` holds, a new value is taken over in a later task, which draws this component alone. A change to
 * hundreds of cards then never keeps a key waiting.
 */
export function useLagging<T>(value: T, mayLag: (shown: T) => boolean): T {
  const [shown, setShown] = useState(value);
  const isLagging = shown !== value && mayLag(shown);
  if (shown !== value && !isLagging) setShown(value);

  useEffect(() => {
    if (!isLagging) return;
    // React would otherwise gather all that are due into one task again.
    const timer = setTimeout(() => flushSync(() => setShown(value)));
    return () => clearTimeout(timer);
  }, [isLagging, value]);

  return isLagging ? shown : value;
}
