export interface Retries {
  /** Tries at each of the delays until an attempt succeeds; whatever was being tried before ends. */
  schedule(attempt: () => boolean): void;
  cancel(): void;
}

export function createRetries(delaysMs: readonly number[]): Retries {
  let timers: ReturnType<typeof setTimeout>[] = [];
  const cancel = () => {
    timers.forEach(clearTimeout);
    timers = [];
  };
  return {
    cancel,
    schedule(attempt) {
      cancel();
      timers = delaysMs.map((delayMs) =>
        setTimeout(() => {
          if (attempt()) cancel();
        }, delayMs),
      );
    },
  };
}
