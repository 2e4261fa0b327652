import { createGuideEntry } from '@qelvo/library/testing';
import { expect, it, onTestFinished, vi } from 'vitest';
import { hourMs, resolveDay, resolveProgrammes } from './programmes';

const at = (hours: number) => Date.UTC(2026, 0, 1) + Math.round(hours * hourMs);
const second = 1 / 3600;
const minute = 1 / 60;

it.each<[string, number, [id: string, start: number, stop: number][], string]>([
  [
    'sorts, and shows an id once',
    10,
    [
      ['b', 11, 12],
      ['a', 10, 11],
      ['a', 12, 13],
    ],
    'ab',
  ],
  [
    'allows an overlap of a second',
    10,
    [
      ['a', 10, 11],
      ['b', 11 - second, 12],
      ['c', 12 - 2 * second, 13],
    ],
    'ab',
  ],
  [
    'lets no programme cover more than 6 hours',
    10,
    [
      ['a', 8, 16],
      ['b', 13, 14],
      ['c', 14, 15],
    ],
    'ac',
  ],
  [
    'keeps 6 hours back',
    10,
    [
      ['a', 3, 4 - minute],
      ['b', 4 - minute, 4 + minute],
    ],
    'b',
  ],
  [
    'keeps 12 hours ahead',
    10,
    [
      ['a', 21, 22],
      ['b', 22 + minute, 23],
    ],
    'a',
  ],
  [
    'has no cell that lies beyond the axis',
    23,
    [
      ['a', 23, 24],
      ['b', 24, 25],
    ],
    'a',
  ],
])('a row %s', (_, now, rows, kept) => {
  const entries = rows.map(([id, start, stop]) =>
    createGuideEntry({
      id,
      startAt: new Date(at(start)).toISOString(),
      stopAt: new Date(at(stop)).toISOString(),
    }),
  );
  const programmes = resolveProgrammes(entries, { start: at(0), stop: at(24) }, at(now));
  expect(programmes.map(({ entry }) => entry.id).join('')).toBe(kept);
});

it.each([
  ['2026-03-29T12:00Z', 23],
  ['2026-10-25T12:00Z', 25],
])('the day of %s has %i hours in Berlin', (now, hours) => {
  vi.stubEnv('TZ', 'Europe/Berlin');
  onTestFinished(() => void vi.unstubAllEnvs());
  const { start, stop } = resolveDay(Date.parse(now));
  expect((stop - start) / hourMs).toBe(hours);
});
