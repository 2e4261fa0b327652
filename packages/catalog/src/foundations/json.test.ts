import { expect, test } from 'vitest';
import { parseJson } from './json';

async function* inPieces(text: string) {
  for (let start = 0; start < text.length; start += 50_000) yield text.slice(start, start + 50_000);
}

// Every item contains two "},{" that aren't its end: one inside the string `name`, one inside the list
// `parts`.
const items = Array.from({ length: 20_000 }, (_, index) => ({
  index,
  name: 'a },{ "b": [',
  parts: [{ a: 1 }, { b: 2 }],
}));

test.each([
  ['a long list', items],
  ['a long list in an object', { items }],
  ['an empty list', []],
  ['null', null],
])('parses %s that arrives in pieces', async (_, value) => {
  expect(await parseJson(inPieces(JSON.stringify(value, null, 1)))).toEqual(value);
});

test('rejects a long list that was cut off', async () => {
  await expect(parseJson(inPieces(JSON.stringify(items).slice(0, -40)))).rejects.toThrow(SyntaxError);
});
