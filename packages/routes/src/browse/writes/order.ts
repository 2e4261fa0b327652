export type Ids = readonly string[];

interface Numbered {
  readonly id: string;
  readonly sort: number;
}

/** Reads the start of a list in its stored order; all of it without a limit. */
type ReadList<T> = (page: { readonly limit?: number }) => Promise<readonly T[]>;

/** The records whose number has to change, with their new one. */
const renumber = <T extends Numbered>(records: readonly T[], numberAt: (index: number) => number): T[] =>
  records.flatMap((record, index) => {
    const sort = numberAt(index);
    return sort === record.sort ? [] : { ...record, sort };
  });

/** The shown records take each other's places; all others keep theirs. */
function arrange<T extends Numbered>(stored: readonly T[], shown: ReadonlySet<string>): T[] {
  const byId = new Map(stored.filter(({ id }) => shown.has(id)).map((record) => [record.id, record]));
  const inShownOrder = [...shown].flatMap((id) => byId.get(id) ?? []).values();
  return stored.map((record) => (shown.has(record.id) && inShownOrder.next().value) || record);
}

/**
 * The records to write so that the shown ones stand in the given order, and every other one where it was. What is
 * shown may be any part of the list: its first pages, the matches of a search, the start of another sorting.
 */
export async function resolveOrderChanges<T extends Numbered>(read: ReadList<T>, ids: Ids): Promise<T[]> {
  const shown = new Set(ids);

  // Mostly it is the start of the list, and the rest needn't even be read.
  const start = await read({ limit: shown.size + 1 });
  const head = start.slice(0, shown.size);
  const next = start[shown.size];
  if (head.every(({ id }) => shown.has(id)) && (!next || next.sort > shown.size)) {
    return renumber(arrange(head, shown), (index) => index + 1);
  }

  // Among equal numbers the name decides, so they can't be dealt out anew.
  const stored = await read({});
  const numbers = stored.map(({ sort }) => sort);
  const hasTies = numbers.some((number, index) => number === numbers[index - 1]);
  return renumber(arrange(stored, shown), (index) => (hasTies ? undefined : numbers[index]) ?? index + 1);
}
