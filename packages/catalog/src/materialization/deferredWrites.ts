import {
  deferredPersistChunkSize,
  deferredPersistFallbackDelayMs,
  deferredPersistIdleTimeoutMs,
  deferredPersistQuietWindowMs,
} from './constants';

interface DeferredWriteJob<Item> {
  readonly items: readonly Item[];
  readonly write: (chunk: readonly Item[]) => Promise<void>;
  /** The position in `items` of the next item to write. */
  offset: number;
  readonly notBeforeAt: number;
  readonly resolve: () => void;
  readonly reject: (error: unknown) => void;
}

/** Writes long lists chunk by chunk in idle time, one list after the other. */
export const createDeferredWrites = <Item>() => {
  const jobs = new Map<string, DeferredWriteJob<Item>>();
  /** True while `flush` runs or is scheduled. */
  let isActive = false;

  const schedule = () => {
    if (jobs.size === 0 || isActive) return;
    isActive = true;
    const delay = Math.min(...[...jobs.values()].map((job) => job.notBeforeAt)) - Date.now();
    if (delay > 0) {
      setTimeout(() => {
        isActive = false;
        schedule();
      }, delay);
    } else if (typeof requestIdleCallback === 'function') {
      requestIdleCallback(flush, { timeout: deferredPersistIdleTimeoutMs });
    } else {
      setTimeout(flush, deferredPersistFallbackDelayMs);
    }
  };

  const writeNextChunk = async (key: string, job: DeferredWriteJob<Item>) => {
    try {
      const end = job.offset + deferredPersistChunkSize;
      await job.write(job.items.slice(job.offset, end));
      job.offset = end;
      if (end < job.items.length) return;
      job.resolve();
    } catch (error) {
      job.reject(error);
    }
    // While the chunk was written, this job may have been dropped and replaced by another with the same key.
    if (jobs.get(key) === job) jobs.delete(key);
  };

  const flush = async (deadline?: IdleDeadline) => {
    for (;;) {
      const ready = [...jobs].find(([, job]) => job.notBeforeAt <= Date.now());
      if (!ready) break;
      await writeNextChunk(...ready);
      if (!deadline || (!deadline.didTimeout && deadline.timeRemaining() <= 1)) break;
    }
    isActive = false;
    schedule();
  };

  const drop = (key: string) => {
    jobs.get(key)?.resolve();
    jobs.delete(key);
  };

  return {
    /** Resolves when the whole list is written, or was dropped; fails when a chunk could not be written. */
    queue(key: string, items: readonly Item[], write: DeferredWriteJob<Item>['write']): Promise<void> {
      drop(key);
      return new Promise((resolve, reject) => {
        const notBeforeAt = Date.now() + deferredPersistQuietWindowMs;
        jobs.set(key, { items, write, offset: 0, notBeforeAt, resolve, reject });
        schedule();
      });
    },

    /**
     * Stops writing the list with this key. The promise of `queue` then resolves, although not all items are
     * written.
     */
    drop,
  };
};
