import { expect, test } from 'vitest';
import { parseJsonInPieces } from './json';

const parse = (text: string) => {
  const work = parseJsonInPieces(text);
  let pieces = 0;
  for (;;) {
    const step = work.next();
    if (step.done) return { value: step.value, pieces };
    pieces += 1;
  }
};

// Every item holds what looks like the end of an item, in a text and in a list of its own.
const items = Array.from({ length: 20_000 }, (_, index) => ({
  index,
  name: 'a },{ "b": [',
  parts: [{ a: 1 }, { b: 2 }],
}));

test('parses a long list piece by piece, with the result of parsing it whole', () => {
  const { value, pieces } = parse(JSON.stringify(items, null, 1));
  expect(value).toEqual(items);
  expect(pieces).toBeGreaterThan(3);
});

test('rejects a long list that was cut off', () => {
  expect(() => parse(JSON.stringify(items).slice(0, -40))).toThrow(SyntaxError);
});
