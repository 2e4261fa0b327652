/*
 * Checks the unit choice, the rounding (1536 / 1024 = 1.5 becomes "2 kB") and the floor at zero.
 */
import { expect, it } from 'vitest';
import { formatByteCount } from './format';

it.each([
  [-5, '0 kB'],
  [1536, '2 kB'],
  [1024 ** 2 * 1.5, '1.5 MB'],
  [1024 ** 3, '1 GB'],
])('shows %d bytes as %s', (count, text) => {
  expect(formatByteCount(count, 'en')).toBe(text);
});
