import type { Store } from '@qelvo/shell';
import type { Follower } from './contracts';

type Member = Partial<Follower> & { readonly state?: Pick<Store<unknown>, 'subscribe'> };

/** After stores have changed, calls each member's `follow` once, in order, before the browser paints. */
export function createPass(members: readonly Member[]) {
  function subscribe(listener: () => void) {
    const stops = members.map(({ state }) => state?.subscribe(listener));
    return () => {
      for (const stop of stops) stop?.();
    };
  }

  function start() {
    let isDue = false;
    let isStopped = false;
    function schedule() {
      if (isDue) return;
      isDue = true;
      queueMicrotask(() => {
        isDue = false;
        if (!isStopped) for (const member of members) member.follow?.();
      });
    }

    const unsubscribe = subscribe(schedule);
    schedule();
    return () => {
      isStopped = true;
      unsubscribe();
      for (const member of members) member.stop?.();
    };
  }

  return { subscribe, start };
}
