import type { Store } from '@qelvo/shell';

/** Changes some fields, and tells nobody when all of them are as they were. */
export function updateStore<State extends object>(store: Store<State>, changes: Partial<State>) {
  const current = store.get();
  const keys = Object.keys(changes) as (keyof State)[];
  if (keys.some((key) => changes[key] !== current[key])) store.set({ ...current, ...changes });
}
