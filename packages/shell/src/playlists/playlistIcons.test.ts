import { createTranslator } from '@qelvo/i18n';
import { describe, expect, it } from 'vitest';
import { moveIconGridFocus } from './iconGridMoves';
import { resolveIconOptions, resolvePlaylistSystemGlyph } from './playlistIcons';

it.each([
  [' us ', 'live', 'us'],
  ['US', 'movie', undefined],
  ['live', 'live', undefined],
  ['\u{1F525}', 'live', 'fire'],
  ['\u{1F39E}\u{FE0F}', 'movie', 'film-strip'],
  ['\u{1F39E}', 'movie', undefined],
] as const)('draws %j on a %s playlist as %s', (value, type, expected) => {
  const glyph = resolvePlaylistSystemGlyph(value, type);
  expect(glyph?.kind === 'flag' ? glyph.code : glyph?.picture).toBe(expected);
});

it('offers flags by their English names, and pictures for films and series', () => {
  const t = createTranslator('en');
  const flags = resolveIconOptions('live', t);
  expect([flags.length, flags[0]?.label, flags.at(-1)?.label]).toEqual([249, 'Afghanistan', 'Zimbabwe']);
  const pictures = resolveIconOptions('serie', t).map(({ label }) => label);
  expect([pictures.length, pictures[0], pictures.at(-1)]).toEqual([17, 'Movies icon', 'Spotlight emoji']);
});

describe('grid of 17 icons in 5 columns', () => {
  it.each([
    [0, 'right', 1],
    [4, 'right', null],
    [5, 'left', null],
    [16, 'right', null],
    [11, 'down', 16],
    [15, 'down', null],
    [12, 'down', null],
    [7, 'up', 2],
    [2, 'up', null],
  ] as const)('%i %s leads to %s', (from, direction, to) => {
    expect(moveIconGridFocus(from, direction, { count: 17, columns: 5 })).toBe(to);
  });
});
