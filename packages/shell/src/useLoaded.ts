import { warn } from '@qelvo/common';
import { useEffect, useState } from 'react';

/**
 * `value` is the result of the last load that succeeded, also while a new load runs and after one has failed.
 * It is undefined before the first success.
 */
export type Loaded<Value> =
  | { readonly status: 'loaded'; readonly value: Value }
  | { readonly status: 'loading' | 'failed'; readonly value: Value | undefined };

type Load<Value> = (signal: AbortSignal) => Promise<Value>;

/**
 * Calls `load` whenever the caller passes a new function. If the old function is still running, its result is
 * ignored.
 */
export function useLoaded<Value>(load: Load<Value> | null, tag = '[shell] not loaded'): Loaded<Value> {
  const [last, setLast] = useState<{ readonly load: Load<Value>; readonly result: Loaded<Value> }>();
  useEffect(() => {
    if (!load) return;
    const controller = new AbortController();
    const { signal } = controller;
    load(signal).then(
      (value) => {
        if (!signal.aborted) setLast({ load, result: { status: 'loaded', value } });
      },
      (error: unknown) => {
        if (signal.aborted) return;
        warn(tag, error);
        setLast((before) => ({ load, result: { status: 'failed', value: before?.result.value } }));
      },
    );
    return () => controller.abort();
  }, [load, tag]);
  return last?.load === load ? last.result : { status: 'loading', value: last?.result.value };
}
