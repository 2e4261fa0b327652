import type { IdSpan } from '@qelvo/library';

interface Part<Item> {
  readonly span: IdSpan;
  readonly items: Item[];
}

/**
 * Divides a list into parts of about `partSize` items. Each part has all items whose ids lie within its
 * `span`, a range of ids.
 */
export function* splitByIds<Item extends { readonly id: string }>(
  items: readonly Item[],
  partSize: number,
): Generator<void, Part<Item>[]> {
  const samples = items.filter((_, position) => position % partSize === partSize - 1);
  const bounds = [...new Set(samples.map(({ id }) => id))].sort();
  const parts = [...bounds, null].map(
    (upTo, position): Part<Item> => ({ span: { after: bounds[position - 1] ?? null, upTo }, items: [] }),
  );
  for (const item of items) {
    let first = 0;
    let last = bounds.length;
    while (first < last) {
      const middle = (first + last) >> 1;
      if (item.id <= (bounds[middle] ?? '')) last = middle;
      else first = middle + 1;
    }
    parts[first]?.items.push(item);
    yield;
  }
  return parts;
}
