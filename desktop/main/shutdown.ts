import { warn } from '@qelvo/common';
import { app, type Event } from 'electron';

const stepLimitMs = 5000;

type ShutdownStep = () => unknown;

/**
 * The first request to quit runs all steps in order, and then quits. If a step fails or hangs, the next one
 * runs all the same.
 */
export function createShutdown(steps: readonly ShutdownStep[]) {
  let state: 'running' | 'stopping' | 'stopped' = 'running';

  const stopAll = async () => {
    for (const step of steps) {
      try {
        await withTimeLimit(Promise.resolve().then(step));
      } catch (error) {
        warn('[desktop] service shutdown failed', error);
      }
    }
    state = 'stopped';
    app.quit();
  };

  return function stopDesktopServices(event: Event) {
    if (state === 'stopped') return;
    event.preventDefault();
    if (state === 'stopping') return;
    state = 'stopping';
    void stopAll();
  };
}

async function withTimeLimit(work: Promise<unknown>) {
  let timer: NodeJS.Timeout | undefined;
  const limit = new Promise((_resolve, reject) => {
    timer = setTimeout(() => reject(new Error('The service did not stop in time.')), stepLimitMs);
  });
  try {
    await Promise.race([work, limit]);
  } finally {
    clearTimeout(timer);
  }
}
