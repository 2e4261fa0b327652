import { warn } from '@qelvo/common';

/** A lower number runs first. */
const priorityRank = { detail: 0, hover: 1, visible: 2 } as const;

export interface DesktopPrefetchTask<Value> {
  readonly key: string;
  readonly value: Value;
  readonly priority: keyof typeof priorityRank;
}

export interface DesktopPrefetchCoordinator<Value> {
  /** Does nothing if a task with this key is running, or is waiting with the same or a higher priority. */
  enqueue(task: DesktopPrefetchTask<Value>): void;
  cancelQueued(key: string): void;
  /** Removes every waiting task whose key isn't in `keys`. */
  retainQueued(keys: Iterable<string>): void;
  /** Aborts the running tasks. The queue accepts no tasks after that. */
  clear(): void;
}

/** Runs a few tasks at a time: first those with the highest priority, then those that came first. */
export function createDesktopPrefetchCoordinator<Value>(options: {
  readonly concurrency: number;
  run(value: Value, signal: AbortSignal): Promise<unknown>;
}): DesktopPrefetchCoordinator<Value> {
  const concurrency = Math.max(1, Math.floor(options.concurrency));
  // A `Map` keeps a key's place when the value is replaced, so the tasks stay in the order of arrival.
  const waiting = new Map<string, DesktopPrefetchTask<Value>>();
  const running = new Set<string>();
  const ending = new AbortController();

  const comesBefore = (task: DesktopPrefetchTask<Value>, other: DesktopPrefetchTask<Value>) =>
    priorityRank[task.priority] < priorityRank[other.priority];

  async function start({ key, value }: DesktopPrefetchTask<Value>) {
    waiting.delete(key);
    running.add(key);
    try {
      await options.run(value, ending.signal);
    } catch (error) {
      if (!ending.signal.aborted) warn('[browse] prefetch failed', error);
    }
    running.delete(key);
    pump();
  }

  function pump() {
    while (running.size < concurrency && waiting.size > 0) {
      void start([...waiting.values()].reduce((best, task) => (comesBefore(task, best) ? task : best)));
    }
  }

  return {
    enqueue(task) {
      if (ending.signal.aborted || running.has(task.key)) return;
      const queued = waiting.get(task.key);
      if (queued && !comesBefore(task, queued)) return;
      waiting.set(task.key, task);
      pump();
    },
    cancelQueued: (key) => void waiting.delete(key),
    retainQueued(keys) {
      const kept = new Set(keys);
      for (const key of waiting.keys()) if (!kept.has(key)) waiting.delete(key);
    },
    clear() {
      waiting.clear();
      running.clear();
      ending.abort();
    },
  };
}
