import { powerSaveBlocker } from 'electron';

/**
 * Returns a function. Call it with true to keep the display or the whole computer awake, and with false to let
 * them sleep again.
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
