import { expect, test } from 'vitest';
import { runInSlices } from '../foundations/slices';
import { normalizeNamePrefixes } from './namePrefixes';

const strip = async (names: readonly string[]) => {
  const items = names.map((name) => ({ name, playlistId: 'one' }));
  return (await runInSlices(normalizeNamePrefixes(items, 'list'))).map(({ name }) => name);
};

test.each([
  [
    ['EN - Alpha', 'EN - Beta', 'EN - Gamma', 'en - Omega', 'FR - Zeta', 'EN -'],
    ['Alpha', 'Beta', 'Gamma', 'Omega', 'FR - Zeta', 'EN -'],
  ],
  [
    ['Night Watch', 'Night Shift', 'Night Train'],
    ['Watch', 'Shift', 'Train'],
  ],
  [
    ['ABC-1', 'ABC-2', 'ABC-3'],
    ['1', '2', '3'],
  ],
  [
    ['AB x', 'AB y', 'AB z'],
    ['x', 'y', 'z'],
  ],
  [
    ['ABC1', 'ABC2', 'ABC3'],
    ['ABC1', 'ABC2', 'ABC3'],
  ],
  [
    ['EN - Alone', ' ', ''],
    ['EN - Alone', ' ', ''],
  ],
  [
    ['🇬🇧 Alpha', '🇬🇷 Beta'],
    ['🇬🇧 Alpha', '🇬🇷 Beta'],
  ],
])('turns %j into %j', async (names, expected) => {
  expect(await strip(names)).toEqual(expected);
});

test('strips each playlist of its own prefix and keeps the order', async () => {
  const items = [
    { name: 'EN - Alpha', playlistId: 'en' },
    { name: 'FR - Un', playlistId: 'fr' },
    { name: 'EN - Beta', playlistId: 'en' },
    { name: 'FR - Deux', playlistId: 'fr' },
  ];
  const names = (await runInSlices(normalizeNamePrefixes(items, 'playlist'))).map(({ name }) => name);
  expect(names).toEqual(['Alpha', 'Un', 'Beta', 'Deux']);
});
