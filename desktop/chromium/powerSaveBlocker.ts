import type { PowerSaveBlocker } from 'electron';
import type { ScreenSaver } from 'x11';
import { ask, currentDisplay } from './display';
import type { ElectronPart } from './electronPart';

const started = new Set<number>();
let lastId = 0;

/** The X server counts these, so that each blocker has one of its own, and drops them when the host ends. */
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
  start() {
    void suspendScreenSaver(true);
    started.add(++lastId);
    return lastId;
  },
  stop(id: number) {
    if (!started.delete(id)) return false;
    void suspendScreenSaver(false);
    return true;
  },
} satisfies ElectronPart<PowerSaveBlocker>;
