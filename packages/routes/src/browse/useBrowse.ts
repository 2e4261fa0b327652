import { useStore } from '@qelvo/shell';
import { createContext, useContext, useSyncExternalStore } from 'react';
import type { BrowseInput } from './contracts';
import type { Browse } from './createBrowse';

export const BrowseContext = createContext<Browse | null>(null);

export function useBrowse(): Browse {
  const browse = useContext(BrowseContext);
  if (!browse) throw new Error('This component belongs inside the browse screen.');
  return browse;
}

export const useBrowseInput = <Part>(select: (input: BrowseInput) => Part): Part =>
  useStore(useBrowse().input, select);

/**
 * What follows from several stores: a stored value or a boolean, never a new object. It is worked out again at
 * every change of any store, so a row reads its one store with `useStore` instead.
 */
export function useBrowseValue<Part>(select: (browse: Browse) => Part): Part {
  const browse = useBrowse();
  return useSyncExternalStore(browse.subscribe, () => select(browse));
}
