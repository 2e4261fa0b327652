import { useEffect, useState } from 'react';
import type { RouteState } from '../routing/routeState';
import type { Store } from '../store';

const delayMs = 400;

/**
 * Returns the text to find in the open list. It changes only after a pause in typing, so that the list isn't
 * searched for every letter.
 */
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
