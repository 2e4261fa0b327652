import { expect, it } from 'vitest';
import { runInSlices } from '../foundations/slices';
import { splitByIds } from './idSpans';

it.each([0, 7, 2500])('divides %i items into spans without gaps, each with all of its ids', async (count) => {
  // The ids are unsorted and some occur twice, as in real M3U lists.
  const items = Array.from({ length: count }, (_, position) => ({ id: `item:${(position * 7919) % 2003}` }));
  const parts = await runInSlices(splitByIds(items, 100));

  expect(parts.flatMap(({ items }) => items)).toHaveLength(count);
  for (const { span, items } of parts) {
    const isWithin = ({ id }: { id: string }) =>
      (span.after === null || id > span.after) && (span.upTo === null || id <= span.upTo);
    expect(items.every(isWithin)).toBe(true);
  }
  const bounds = parts.map(({ span }) => span.upTo);
  expect(parts.map(({ span }) => span.after)).toEqual([null, ...bounds.slice(0, -1)]);
  expect(bounds.at(-1)).toBeNull();
});
