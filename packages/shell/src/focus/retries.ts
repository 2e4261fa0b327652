export interface Retries {
  /** Calls `attempt` after each delay until it returns true. Cancels the attempts of an earlier call. */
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
