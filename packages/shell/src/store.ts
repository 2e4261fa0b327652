import { useSyncExternalStore } from 'react';

/** A value that code can read at any time, and that components follow through `useStore`. */
export interface Store<T> {
  get(): T;
  set(next: T): void;
  subscribe(listener: () => void): () => void;
}

export function createStore<T>(initial: T): Store<T> {
  const listeners = new Set<() => void>();
  let value = initial;
  return {
    get: () => value,
    set(next) {
      if (Object.is(next, value)) return;
      value = next;
      for (const listener of [...listeners]) listener();
    },
    subscribe(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
}

/** Changes some fields of the stored value. If they all have these values already, no listener is called. */
export function updateStore<State extends object>(store: Store<State>, changes: Partial<State>) {
  const current = store.get();
  const keys = Object.keys(changes) as (keyof State)[];
  if (keys.some((key) => changes[key] !== current[key])) store.set({ ...current, ...changes });
}

/**
 * Draws the component again only when the selected part changes. `select` must not create a new object,
 * because each new object would count as a change.
 */
export const useStore = <T, Part>(store: Store<T>, select: (value: T) => Part): Part =>
  useSyncExternalStore(store.subscribe, () => select(store.get()));
