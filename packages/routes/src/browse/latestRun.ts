import { warn } from '@qelvo/common';

/** The same key again does nothing. Another key aborts the run before it; null starts none. */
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

/** Parts that differ give keys that differ, whatever they hold. */
export const buildKey = (...parts: readonly (string | number | boolean | null | undefined)[]) =>
  JSON.stringify(parts);
