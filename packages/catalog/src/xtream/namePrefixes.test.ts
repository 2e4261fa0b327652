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
    ['4K UHD Alpha', '4K UHD Beta', '4K UHD Gamma', '4K UHDream'],
    ['Alpha', 'Beta', 'Gamma', '4K UHDream'],
  ],
  [
    ['Kids: Alpha', 'Kids: Beta'],
    ['Alpha', 'Beta'],
  ],
  [
    ['ABC-1', 'ABC-2', 'ABC-3'],
    ['1', '2', '3'],
  ],
  [
    ['AB x', 'AB y', 'AB z', 'Abyss'],
    ['x', 'y', 'z', 'Abyss'],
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

test.each([
  [['Night Watch', 'Night Shift', 'Night Train', 'Nightfall']],
  [['Otto And The Otters', 'Otto And The Owls']],
  [['La Mer', 'La Terre']],
  [['Moth-Man', 'Moth-Woman']],
  [['Маяк', 'Маятник']],
])('leaves the titles %j whole', async (names) => {
  expect(await strip(names)).toEqual(names);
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
