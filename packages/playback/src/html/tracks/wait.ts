/** Resolves after `delayMs`, or as soon as `signal` is aborted. */
export function wait(delayMs: number, signal: AbortSignal) {
  return new Promise<void>((resolve) => {
    if (signal.aborted || delayMs <= 0) return resolve();
    const timer = setTimeout(end, delayMs);
    signal.addEventListener('abort', end);
    function end() {
      clearTimeout(timer);
      signal.removeEventListener('abort', end);
      resolve();
    }
  });
}
