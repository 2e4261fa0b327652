import { type CatalogItem, mergeMissingCatalogContext } from '@qelvo/catalog';
import { type Playlist, resolveTitleId } from '@qelvo/library';

export interface SearchResults {
  readonly playlists: readonly Playlist[];
  readonly series: readonly CatalogItem[];
  readonly movies: readonly CatalogItem[];
  readonly liveChannels: readonly CatalogItem[];
}

export const noResults: SearchResults = { playlists: [], series: [], movies: [], liveChannels: [] };

/**
 * Puts the library's hits first, and shows each title once. If an item is in both lists, the library's hit
 * stays, and only a missing playlist or provider is taken from the other hit.
 */
export function mergeCatalogSearchItems(
  libraryHits: readonly CatalogItem[],
  catalogHits: readonly CatalogItem[],
  limit: number,
): CatalogItem[] {
  const merged = new Map<string, CatalogItem>();
  for (const hit of [...libraryHits, ...catalogHits]) {
    const title = resolveTitleId(hit.id);
    const known = merged.get(title);
    if (known?.id === hit.id) merged.set(title, mergeMissingCatalogContext(known, hit));
    else if (!known && merged.size < limit) merged.set(title, hit);
  }
  return [...merged.values()];
}
