import type { Page } from 'playwright-core';

/**
 * Resolves with the native player's position in seconds, as soon as the position advances by itself. A step
 * of more than `longestStepSeconds` is a jump, and doesn't count.
 */
export const waitUntilPlaying = (page: Page, timeoutMs: number) =>
  page.evaluate(
    (limitMs) =>
      new Promise<number>((resolve, reject) => {
        const longestStepSeconds = 3;
        const lastTimes = new Map<string, number>();
        const timer = setTimeout(() => {
          unsubscribe?.();
          reject(new Error(`The native player did not play within ${limitMs / 1000} s.`));
        }, limitMs);
        const unsubscribe = window.qelvoDesktop?.onMpvEvent((event) => {
          if (event.type !== 'progress') return;
          const step = event.currentTime - (lastTimes.get(event.sessionId) ?? event.currentTime);
          lastTimes.set(event.sessionId, event.currentTime);
          if (step <= 0 || step > longestStepSeconds) return;
          clearTimeout(timer);
          unsubscribe?.();
          resolve(event.currentTime);
        });
      }),
    timeoutMs,
  );

/** Returns all downloads and recordings. */
export const listTasks = (page: Page) =>
  page.evaluate(async () => (await window.qelvoDesktop?.downloadsSnapshot())?.tasks ?? []);
