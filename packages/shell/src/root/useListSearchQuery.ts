import { useEffect, useState } from 'react';
import type { RouteState } from '../routing/routeState';
import { type Store, useStore } from '../store';

const delayMs = 400;

/**
 * Returns the text to find in the open list. It changes only after a pause in typing, so that the list isn't
 * searched for every letter. When the text is deleted, the search ends at once.
 */
export function useListSearchQuery(state: Store<RouteState>) {
  const typed = useStore(state, ({ listSearch }) => listSearch);
  const [settled, setSettled] = useState('');
  useEffect(() => {
    const timer = setTimeout(() => setSettled(typed), typed ? delayMs : 0);
    return () => clearTimeout(timer);
  }, [typed]);
  return typed && settled;
}
