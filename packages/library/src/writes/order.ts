export type Ids = readonly string[];

interface Numbered {
  readonly id: string;
  readonly sort: number;
}

/** Reads records in their stored order: the first `limit` ones, or all when there is no `limit`. */
type ReadList<T> = (page: { readonly limit?: number }) => Promise<readonly T[]>;

/** The records whose `sort` must change, with the new number. */
const renumber = <T extends Numbered>(records: readonly T[], numberAt: (index: number) => number): T[] =>
  records.flatMap((record, index) => {
    const sort = numberAt(index);
    return sort === record.sort ? [] : { ...record, sort };
  });

/**
 * Puts the records whose ids are in `shown` into the order of `shown`. All other records keep their places.
 */
function arrange<T extends Numbered>(stored: readonly T[], shown: ReadonlySet<string>): T[] {
  const byId = new Map(stored.filter(({ id }) => shown.has(id)).map((record) => [record.id, record]));
  const inShownOrder = [...shown].flatMap((id) => byId.get(id) ?? []).values();
  return stored.map((record) => (shown.has(record.id) && inShownOrder.next().value) || record);
}

/**
 * Returns the records that must be written to give the items the order of `ids`. All other items keep their
 * places, because `ids` may be only a part of the list, such as the matches of a search.
 */
export async function resolveOrderChanges<T extends Numbered>(read: ReadList<T>, ids: Ids): Promise<T[]> {
  const shown = new Set(ids);

  // `ids` are usually the start of the list, and then the rest needn't be read.
  const start = await read({ limit: shown.size + 1 });
  const head = start.slice(0, shown.size);
  const next = start[shown.size];
  if (head.every(({ id }) => shown.has(id)) && (!next || next.sort > shown.size)) {
    return renumber(arrange(head, shown), (index) => index + 1);
  }

  // Records with the same `sort` would be ordered by name, so a list with such records gets new numbers from
  // 1 on.
  const stored = await read({});
  const numbers = stored.map(({ sort }) => sort);
  const hasTies = numbers.some((number, index) => number === numbers[index - 1]);
  return renumber(arrange(stored, shown), (index) => (hasTies ? undefined : numbers[index]) ?? index + 1);
}
