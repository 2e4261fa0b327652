import { createStore, type Store } from '@qelvo/shell';
import { useEffect, useState } from 'react';

const nowRefreshMs = 30_000;

const timeFormat = new Intl.DateTimeFormat(undefined, {
  hour: '2-digit',
  minute: '2-digit',
  hourCycle: 'h23',
});

/** On a 24-hour clock, like the axis. */
export const fmt = (time: number) => timeFormat.format(time);

/** The present as a store: when it moves on, only what it changes is drawn again. */
export function useClock(): Store<number> {
  const [clock] = useState(() => createStore(Date.now()));
  useEffect(() => {
    const timer = setInterval(() => clock.set(Date.now()), nowRefreshMs);
    return () => clearInterval(timer);
  }, [clock]);
  return clock;
}
