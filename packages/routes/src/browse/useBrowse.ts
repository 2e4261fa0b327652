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
 * Reads a value that depends on several stores. `select` runs after every change of any store, and must not
 * return a newly created object.
 */
export function useBrowseValue<Part>(select: (browse: Browse) => Part): Part {
  const browse = useBrowse();
  return useSyncExternalStore(browse.subscribe, () => select(browse));
}
