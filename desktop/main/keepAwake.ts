import { powerSaveBlocker } from 'electron';

/**
 * Returns a function that keeps the display or the whole computer awake for as long as its last argument was
 * true.
 */
export function createWakefulness(kind: 'prevent-display-sleep' | 'prevent-app-suspension') {
  let blocker: number | null = null;
  return (isNeeded: boolean) => {
    if (isNeeded) blocker ??= powerSaveBlocker.start(kind);
    else if (blocker !== null) {
      powerSaveBlocker.stop(blocker);
      blocker = null;
    }
  };
}
