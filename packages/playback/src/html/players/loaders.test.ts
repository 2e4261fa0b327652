/*
 * Checks that a failed load is remembered: the second call also gives null, without calling `load`
 * again.
 */
import { expect, it, vi } from 'vitest';
import { createPlayerLoader } from './loaders';

it('does not try again to load a player that failed to load', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const load = vi.fn(() => Promise.reject(new Error('missing')));
  const resolve = createPlayerLoader('__NO_SUCH_HOOK__', load);
  expect([await resolve(), await resolve()]).toEqual([null, null]);
  expect(load).toHaveBeenCalledOnce();
});
