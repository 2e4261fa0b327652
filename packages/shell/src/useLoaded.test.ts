// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { renderHook, settle } from './testing';
import { useLoaded } from './useLoaded';

it('drops a late answer, keeps the last value while it loads, and logs a failure', async () => {
  const log = vi.spyOn(console, 'warn').mockReturnValue();
  let answerLate = (_: string) => {};
  const slow = () => new Promise<string>((resolve) => (answerLate = resolve));
  const { result, rerender } = renderHook((load) => useLoaded(load), { initialProps: slow });
  rerender(async () => 'second');
  await settle();
  answerLate('first');
  await settle();
  expect(result.current).toEqual({ status: 'loaded', value: 'second' });

  rerender(() => Promise.reject(new Error('unreadable')));
  expect(result.current).toEqual({ status: 'loading', value: 'second' });
  await settle();
  expect(result.current).toEqual({ status: 'failed', value: 'second' });
  expect(log).toHaveBeenCalledOnce();
});
