import { useEffect, useState } from 'react';

/** Follows a typed text once the typing rests; an emptied field counts at once. */
export function useDelayedText(text: string, delayMs: number) {
  const [delayed, setDelayed] = useState(text);
  useEffect(() => {
    const timer = setTimeout(() => setDelayed(text), text ? delayMs : 0);
    return () => clearTimeout(timer);
  }, [text, delayMs]);
  return text && delayed;
}
