import type { PowerSaveBlocker } from 'electron';
import type { ScreenSaver } from 'x11';
import { ask, currentDisplay } from './display';
import type { ElectronPart } from './electronPart';

const started = new Set<number>();
let lastId = 0;

/**
 * The X server counts how often the screen saver was suspended, so several blockers can be active together.
 * When the app ends, the X server cancels them all.
 */
async function suspendScreenSaver(isSuspended: boolean) {
  try {
    const screenSaver = await ask<ScreenSaver>((done) =>
      currentDisplay().client.require('screen-saver', done),
    );
    screenSaver.Suspend(isSuspended);
  } catch (error) {
    console.warn('[desktop] the display may go to sleep during a video', { message: String(error) });
  }
}

export const powerSaveBlocker = {
  /** Only the display can be kept awake. */
  start(type) {
    lastId += 1;
    if (type === 'prevent-display-sleep') {
      void suspendScreenSaver(true);
      started.add(lastId);
    }
    return lastId;
  },
  stop(id: number) {
    if (!started.delete(id)) return false;
    void suspendScreenSaver(false);
    return true;
  },
} satisfies ElectronPart<PowerSaveBlocker>;
