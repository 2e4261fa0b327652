/*
 * Checks with fake time that asking for one key also removes the expired answers of others.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { createAnswerCache } from './answerCache';

it('lets go of old answers that nobody asks for again', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const cache = createAnswerCache<string>(100);
  // The requests come at 0, 60, 120 and 180 ms. The third renews `a`; at the fourth, `b` is 120 ms
  // old and goes.
  for (const key of ['a', 'b', 'a', 'c']) {
    await cache.get(key, async () => key);
    vi.advanceTimersByTime(60);
  }
  const kept: string[] = [];
  cache.clear((key) => kept.push(key) > 0);
  expect(kept).toEqual(['a', 'c']);
});
