export const wait = (delayMs: number) => new Promise<void>((resolve) => setTimeout(resolve, delayMs));

/** Gives the browser time to draw the loading state before the work begins. */
export const waitForNextTask = () => wait(0);

/** Keeps the loading state visible for a moment, because a quick flash is unpleasant. */
export async function ensureMinimumLoadingDuration(startedAt: number, minimumLoadingIndicatorMs: number) {
  // If the computer's clock was set back in the meantime, the wait must not become longer.
  const remainingMs = minimumLoadingIndicatorMs - Math.max(0, Date.now() - startedAt);
  if (remainingMs > 0) await wait(remainingMs);
}

export function waitForIdleSlice(longestMs: number): Promise<void> {
  if (typeof requestIdleCallback !== 'function') return wait(longestMs);
  return new Promise((resolve) => requestIdleCallback(() => resolve(), { timeout: longestMs }));
}
