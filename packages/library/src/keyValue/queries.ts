import type { LibraryPageOptions } from '../database';
import { applyPagination } from '../filtering';
import { sortPlaylistItemsForQuery } from '../ordering';
import type { Asset, Series } from '../records';

interface Identified {
  readonly id: string;
}

export const findById = <T extends Identified>(items: readonly T[], id: string): T | null =>
  items.find((item) => item.id === id) ?? null;

export const withoutId = <T extends Identified>(items: readonly T[], id: string): T[] =>
  items.filter((item) => item.id !== id);

export function withoutIds<T extends Identified>(items: readonly T[], ids: readonly string[]): T[] {
  const gone = new Set(ids);
  return items.filter((item) => !gone.has(item.id));
}

/**
 * Returns the stored records, updated by the given ones. A record that was stored keeps its place, and new
 * ones come last.
 */
export const upsertById = <T extends Identified>(stored: readonly T[], given: readonly T[]): T[] => [
  ...new Map([...stored, ...given].map((record) => [record.id, record])).values(),
];

/**
 * True if the name contains the query with all its spaces. A search in IndexedDB ignores spaces at the start
 * and end of the query.
 */
export const containsAsTyped = (item: { readonly name?: string }, query = ''): boolean =>
  (item.name ?? '').toLowerCase().includes(query.toLowerCase());

export const listNamesakes = <T extends Asset | Series>(
  items: readonly T[],
  playlistId: string,
  name: string,
): T[] =>
  items.filter((item) => item.playlistId === playlistId && item.name.toLowerCase() === name.toLowerCase());

export function listItemsOfPlaylist<T extends Asset | Series>(
  items: readonly T[],
  playlistId: string,
  options?: LibraryPageOptions,
): T[] {
  const matches = items.filter(
    (item) => item.playlistId === playlistId && containsAsTyped(item, options?.query),
  );
  return applyPagination(sortPlaylistItemsForQuery(matches, options?.sortOption), options);
}
