import { useEffect, useState } from 'react';
import type { RouteState } from '../routing/routeState';
import type { Store } from '../store';

const delayMs = 400;

/** The text to find in the open list, a moment after it was typed. Emptying the field counts at once. */
export function useListSearchQuery(state: Store<RouteState>) {
  const [query, setQuery] = useState('');
  useEffect(() => {
    let typed = '';
    let timer: ReturnType<typeof setTimeout> | undefined;
    const unsubscribe = state.subscribe(() => {
      const next = state.get().listSearch.query;
      if (next === typed) return;
      typed = next;
      clearTimeout(timer);
      if (next) timer = setTimeout(() => setQuery(next), delayMs);
      else setQuery('');
    });
    return () => {
      clearTimeout(timer);
      unsubscribe();
    };
  }, [state]);
  return query;
}
