import { expect, test, vi } from 'vitest';
import { createDesktopPrefetchCoordinator, type DesktopPrefetchTask } from './prefetchCoordinator';

function setUp(concurrency: number) {
  const runs: { key: string; signal: AbortSignal; finish(): void; fail(error: Error): void }[] = [];
  const queue = createDesktopPrefetchCoordinator<string>({
    concurrency,
    run: (key, signal) => new Promise<void>((finish, fail) => runs.push({ key, signal, finish, fail })),
  });
  const add = (keys: string, priority: DesktopPrefetchTask<string>['priority'] = 'visible') => {
    for (const key of keys) queue.enqueue({ key, value: key, priority });
  };
  return { queue, runs, add, started: () => runs.map(({ key }) => key).join('') };
}

test('a free place goes to the highest priority, then to the first that came, after a failure too', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const { runs, add, started } = setUp(2);
  add('ABCDE');
  add('E', 'hover');
  add('AE');
  expect(started()).toBe('AB');

  runs[0]?.fail(new Error('offline'));
  await vi.waitFor(() => expect(started()).toBe('ABE'));
  runs[1]?.finish();
  await vi.waitFor(() => expect(started()).toBe('ABEC'));
});

test('pruning leaves what runs alone; clearing aborts it and starts nothing more', async () => {
  const { queue, runs, add, started } = setUp(0);
  add('ABCDF');
  queue.retainQueued(['C', 'D', 'F']);
  queue.cancelQueued('C');
  queue.cancelQueued('A');
  expect(runs[0]?.signal.aborted).toBe(false);
  runs[0]?.finish();
  await vi.waitFor(() => expect(started()).toBe('AD'));

  queue.clear();
  runs[1]?.finish();
  await Promise.resolve();
  add('E');
  expect(runs[1]?.signal.aborted).toBe(true);
  expect(started()).toBe('AD');
});
