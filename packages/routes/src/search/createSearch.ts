import { warn } from '@qelvo/common';
import { createStore, updateStore } from '@qelvo/shell';
import type { SectionKey } from '../sections/contracts';
import {
  performSearch,
  prepareLibrarySearch,
  type SearchRequest,
  type SearchServices,
} from './performSearch';
import type { SearchResults } from './results';

/** A search starts when the person has typed nothing for this long. */
const searchDelayMs = 300;
/** How long results are reused: long enough to expand a section and collapse it again. */
const searchCacheTtlMs = 2500;

interface SearchState extends SearchRequest {
  /** Null while there is no answer to this query. */
  readonly results: SearchResults | null;
  readonly isLoading: boolean;
}

const resolveSearchCacheKey = ({ query, expandedSection, previewLimit }: SearchRequest) =>
  [query, expandedSection ?? 'all', previewLimit + 1].join('::');

/**
 * The state of the Search screen. A new query or another expanded section stops the search that is still
 * running.
 */
export function createSearch(services: SearchServices) {
  const state = createStore<SearchState>({
    query: '',
    expandedSection: null,
    previewLimit: 1,
    results: null,
    isLoading: false,
  });
  const update = (changes: Partial<SearchState>) => updateStore(state, changes);
  const cache = new Map<string, { readonly results: SearchResults; readonly storedAt: number }>();
  let timer: ReturnType<typeof setTimeout> | undefined;
  let running: AbortController | undefined;
  let isPrepared = false;

  function readCache(key: string) {
    for (const [known, { storedAt }] of cache) {
      if (Date.now() - storedAt > searchCacheTtlMs) cache.delete(known);
    }
    return cache.get(key)?.results;
  }

  async function run(request: SearchRequest) {
    const key = resolveSearchCacheKey(request);
    const cached = readCache(key);
    if (cached) return update({ results: cached, isLoading: false });

    running = new AbortController();
    const { signal } = running;
    update({ isLoading: true });
    try {
      const complete = await performSearch(services, request, signal, (results) => update({ results }));
      if (complete && !signal.aborted) cache.set(key, { results: complete, storedAt: Date.now() });
    } catch (error) {
      if (!signal.aborted) warn('Search failed:', error);
    }
    if (!signal.aborted) update({ isLoading: false });
  }

  function stop() {
    clearTimeout(timer);
    running?.abort();
  }

  function schedule(changes: Partial<SearchState>) {
    stop();
    update(changes);
    const { query } = state.get();
    if (!query) return update({ isLoading: false });
    // The first search in the library is slow. It runs here, while the person is still typing.
    if (!isPrepared) prepareLibrarySearch(services, query).catch((error) => warn('Search failed:', error));
    isPrepared = true;
    timer = setTimeout(() => void run(state.get()), searchDelayMs);
  }

  return {
    state,
    stop,
    /** A new query removes the old results at once, and collapses the expanded section. */
    ask(query: string, previewLimit: number) {
      const reset = query === state.get().query ? {} : { results: null, expandedSection: null };
      schedule({ query, previewLimit, ...reset });
    },
    expand: (expandedSection: SectionKey | null) => schedule({ expandedSection }),
  };
}
