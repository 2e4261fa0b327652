import { compareKeyTexts } from '../ordering';
import type { NameEntry, NameFilter, NamePage } from './namePages';

type Comparison = (left: NameEntry, right: NameEntry) => number;

/**
 * Each function compares two entries by one field of an index. `playlistKey` and `type` have no function,
 * because they are the same in all matches of a search.
 */
const comparisons: Readonly<Record<string, Comparison>> = {
  id: (left, right) => compareKeyTexts(left.id, right.id),
  sort: (left, right) => left.sort - right.sort,
  nameSort: (left, right) => compareKeyTexts(left.nameSort, right.nameSort),
  nameDescendingSort: (left, right) => compareKeyTexts(right.nameSort, left.nameSort),
  addedMissing: (left, right) => left.addedMissing - right.addedMissing,
  addedSort: (left, right) => left.addedSort - right.addedSort,
  addedDescendingSort: (left, right) => right.addedSort - left.addedSort,
};

interface NameSearch {
  readonly query: string;
  readonly index: Pick<IDBIndex, 'keyPath'>;
  readonly range?: IDBKeyRange;
}

function createComparison({ index }: NameSearch): Comparison {
  const steps = [index.keyPath].flat().flatMap((field) => comparisons[field] ?? []);
  return (left, right) => {
    for (const step of steps) {
      const order = step(left, right);
      if (order !== 0) return order;
    }
    return 0;
  };
}

function createFilter({ query, index, range }: NameSearch): NameFilter {
  const readBound = (field: string) => range?.lower[[index.keyPath].flat().indexOf(field)];
  return { query, playlistKey: readBound('playlistKey'), type: readBound('type') };
}

export function countNames(pages: readonly NamePage[], search: NameSearch): number {
  const filter = createFilter(search);
  return pages.reduce((count, page) => count + page(filter).length, 0);
}

/** Returns the ids of the first `count` matches, in the order of the index. */
export function findIdsByName(pages: readonly NamePage[], search: NameSearch, count: number): string[] {
  const filter = createFilter(search);
  const compare = createComparison(search);
  let first: NameEntry[] = [];
  // Entries after this one can't be among the first `count`, so they aren't even sorted. This matters because
  // a query of one letter matches most of the library.
  let last: NameEntry | undefined;
  for (const page of pages) {
    for (const entry of page(filter)) if (!last || compare(entry, last) < 0) first.push(entry);
    if (first.length < 2 * count) continue;
    first = first.sort(compare).slice(0, count);
    last = first.at(-1);
  }
  return first
    .sort(compare)
    .slice(0, count)
    .map(({ id }) => id);
}
