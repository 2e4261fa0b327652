import type { ContentType, Provider, SavedReference } from '@qelvo/library';

interface Identified {
  readonly id: string;
}

export const findExactById = <T extends Identified>(items: readonly T[], id: string | null): T | null =>
  (id && items.find((item) => item.id === id)) || null;

/** Like `findExactById`, but returns the first item when no item has the id. */
export const findById = <T extends Identified>(items: readonly T[], id: string | null): T | null =>
  findExactById(items, id) ?? items[0] ?? null;

/** When `provider` is null, as among the favourites, the references of all providers are kept. */
export const filterSavedReferences = (
  references: readonly SavedReference[],
  provider: Pick<Provider, 'id'> | null,
  routeType: ContentType,
): SavedReference[] =>
  references.filter(
    (entry) => entry.routeType === routeType && (!provider || entry.providerId === provider.id),
  );
