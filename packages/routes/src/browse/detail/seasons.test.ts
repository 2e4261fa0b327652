import { expect, test } from 'vitest';
import { resolveEpisodeNumberFromTitle } from './seasons';

test.each([
  ['Show EP07', 7],
  ['Show S02E03', 3],
  ['Show - E12', 12],
  ['Episode 4', 4],
  ['The 100 - S01E02', 2],
  ['The 100 - Pilot', 5],
  ['Deep 6', 5],
  ['Show 2021', 5],
  ['EP00', 5],
])('"%s", fifth in its list, is episode %i', (title, number) => {
  expect(resolveEpisodeNumberFromTitle(title, 4)).toBe(number);
});
