import { createStore, type Store } from '@qelvo/shell';
import { useEffect, useState } from 'react';

const nowRefreshMs = 30_000;

const timeFormat = new Intl.DateTimeFormat(undefined, {
  hour: '2-digit',
  minute: '2-digit',
  hourCycle: 'h23',
});

/** Formats a time on the 24-hour clock, like the hours above the grid. */
export const fmt = (time: number) => timeFormat.format(time);

/** The current time as a store, so that only the components that depend on it are drawn again. */
export function useClock(): Store<number> {
  const [clock] = useState(() => createStore(Date.now()));
  useEffect(() => {
    const timer = setInterval(() => clock.set(Date.now()), nowRefreshMs);
    return () => clearInterval(timer);
  }, [clock]);
  return clock;
}
