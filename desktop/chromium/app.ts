import { EventEmitter } from 'node:events';
import type { App as ElectronApp } from 'electron';
import packageJson from '../../package.json' with { type: 'json' };
import { closeBrowsers } from './browser';
import { appendSwitch, getSwitchValue } from './commandLine';
import { closeDisplay, openDisplay } from './display';
import type { ElectronPart } from './electronPart';
import { createEvent } from './event';
import { openWindows } from './openWindows';
import { createPaths } from './paths';
import { type InstanceLock, takeInstanceLock } from './singleInstance';

class App extends EventEmitter implements ElectronPart<ElectronApp, 'commandLine'> {
  readonly name = packageJson.productName;
  readonly commandLine = { getSwitchValue, appendSwitch };
  readonly #paths = createPaths(this.name);
  readonly #ready = new Promise<void>((resolve) => this.once('ready', resolve));
  #isQuitting = false;
  #lock: InstanceLock | null = null;
  #reported: Promise<void> | null = null;

  getPath = (name: string) => this.#paths.get(name);
  setPath = (name: string, folder: string) => this.#paths.set(name, folder);
  whenReady = () => this.#ready;

  requestSingleInstanceLock(): boolean {
    if (this.#lock) return true;
    const result = takeInstanceLock(this.getPath('userData'), (argv, workingDirectory) => {
      this.emit('second-instance', {}, argv, workingDirectory);
    });
    if ('reported' in result) {
      this.#reported = result.reported;
      return false;
    }
    this.#lock = result.lock;
    return true;
  }

  /**
   * Emits 'before-quit', then closes each window. The app keeps running if a listener prevents that event or
   * if a window stays open.
   */
  quit() {
    if (this.#isQuitting) return;
    const beforeQuit = createEvent({});
    this.emit('before-quit', beforeQuit);
    if (beforeQuit.defaultPrevented) return;
    this.#isQuitting = true;
    for (const window of openWindows) window.close();
    this.#isQuitting = openWindows.size === 0;
    if (!this.#isQuitting) return;
    this.emit('will-quit', createEvent({}));
    this.emit('quit', {}, 0);
    this.exit(0);
  }

  exit(code = 0) {
    this.#isQuitting = true;
    void Promise.all([closeBrowsers(), this.#reported]).finally(() => {
      this.#lock?.release();
      closeDisplay();
      process.exit(code);
    });
  }

  async start() {
    if (this.#isQuitting) return;
    try {
      await openDisplay();
    } catch {
      const advice = 'please correct DISPLAY, or unset it for a virtual one';
      console.error(`[desktop] The X display "${process.env.DISPLAY ?? ''}" does not answer: ${advice}`);
      process.exit(1);
    }
    this.emit('ready', {});
  }

  handleAllWindowsClosed() {
    if (this.#isQuitting) return;
    if (!this.emit('window-all-closed')) this.quit();
  }
}

export const app = new App();

// `setImmediate` lets the app's main script run first, because that script can call `app.quit` at once.
setImmediate(() => void app.start());

// The first signal quits the app properly. If the app then hangs, a second signal ends it at once, because
// `once` has removed the listener.
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.once(signal, () => app.quit());
