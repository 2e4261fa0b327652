import type { LibraryPageOptions } from './database';

export const normalizeContainsQuery = (query: string | null | undefined): string =>
  (query ?? '').trim().toLowerCase();

/** True if the name contains the query, whatever the letter case. An empty query matches every item. */
export function matchesContainsQuery(item: { readonly name?: string }, query: string | undefined): boolean {
  return (item.name ?? '').toLowerCase().includes(normalizeContainsQuery(query));
}

export function applyPagination<T>(
  items: readonly T[],
  options: Pick<LibraryPageOptions, 'offset' | 'limit'> = {},
): T[] {
  const offset = Math.max(0, options.offset ?? 0);
  const limit = Math.max(0, options.limit ?? items.length);
  return items.slice(offset, offset + limit);
}
