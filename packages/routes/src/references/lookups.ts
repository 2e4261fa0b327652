interface Identified {
  readonly id: string;
}

export const findExactById = <T extends Identified>(items: readonly T[], id: string | null): T | null =>
  (id && items.find((item) => item.id === id)) || null;

/** Like `findExactById`, but returns the first item when no item has the id. */
export const findById = <T extends Identified>(items: readonly T[], id: string | null): T | null =>
  findExactById(items, id) ?? items[0] ?? null;
