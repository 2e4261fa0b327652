import { warn } from '@qelvo/common';

/** Aborts the last run and starts `run`, unless `key` is still the same. A null key only aborts. */
export type LatestRun = (key: string | null, run?: (signal: AbortSignal) => Promise<void>) => void;

export function createLatestRun(): LatestRun {
  let lastKey: string | null = null;
  let running: AbortController | null = null;
  return (key, run) => {
    if (key === lastKey) return;
    lastKey = key;
    running?.abort();
    running = new AbortController();
    if (key !== null) run?.(running.signal).catch((error: unknown) => warn('[browse] a load failed', error));
  };
}

/** Different parts always give different keys, even when a part contains a comma or a quote. */
export const buildKey = (...parts: readonly (string | number | boolean | null | undefined)[]) =>
  JSON.stringify(parts);
