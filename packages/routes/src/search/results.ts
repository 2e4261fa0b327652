import { type CatalogItem, mergeMissingCatalogContext } from '@qelvo/catalog';
import type { Playlist } from '@qelvo/library';

export interface SearchResults {
  readonly playlists: readonly Playlist[];
  readonly series: readonly CatalogItem[];
  readonly movies: readonly CatalogItem[];
  readonly liveChannels: readonly CatalogItem[];
}

export const noResults: SearchResults = { playlists: [], series: [], movies: [], liveChannels: [] };

/**
 * Puts the library's hits first. If an item is in both lists, the library's hit stays, and only a missing
 * playlist or provider is taken from the other hit.
 */
export function mergeCatalogSearchItems(
  libraryHits: readonly CatalogItem[],
  catalogHits: readonly CatalogItem[],
  limit: number,
): CatalogItem[] {
  const merged = new Map<string, CatalogItem>();
  for (const hit of [...libraryHits, ...catalogHits]) {
    const known = merged.get(hit.id);
    if (known) merged.set(hit.id, mergeMissingCatalogContext(known, hit));
    else if (merged.size < limit) merged.set(hit.id, hit);
  }
  return [...merged.values()];
}
