import type { ContentType, Provider, SavedReference } from '@qelvo/library';

interface Identified {
  readonly id: string;
}

export const findExactById = <T extends Identified>(items: readonly T[], id: string | null): T | null =>
  (id && items.find((item) => item.id === id)) || null;

/** For a selection that falls back to the first entry. */
export const findById = <T extends Identified>(items: readonly T[], id: string | null): T | null =>
  findExactById(items, id) ?? items[0] ?? null;

/** Without a provider, as among the favourites, the references of all providers stay. */
export const filterSavedReferences = (
  references: readonly SavedReference[],
  provider: Pick<Provider, 'id'> | null,
  routeType: ContentType,
): SavedReference[] =>
  references.filter(
    (entry) => entry.routeType === routeType && (!provider || entry.providerId === provider.id),
  );
