import type { Rectangle } from 'electron';
import type { Browser } from './browser';
import { type Frame, type FrameState, findFrame } from './frame';

type WindowMode = 'normal' | 'minimized' | 'maximized' | 'fullscreen';

const settleStepMs = 400;
const settleSteps = 6;

export function modeOf({ minimized, fullScreen, maximized }: FrameState): WindowMode {
  if (minimized) return 'minimized';
  if (fullScreen) return 'fullscreen';
  return maximized ? 'maximized' : 'normal';
}

const sameBounds = (a: Rectangle, b: Rectangle) =>
  a.x === b.x && a.y === b.y && a.width === b.width && a.height === b.height;

/**
 * Brings the app window into the state that the host asked for last. The window manager takes its time for
 * each change, so the host's calls only note the wish, and calls that cancel each other out cost nothing.
 */
export class AppFrame {
  mode: WindowMode = 'normal';
  bounds: Rectangle;
  /** Bounds outside the maximised, minimised and fullscreen states. */
  normalBounds: Rectangle;
  isFocused = false;
  frame: Frame | null = null;
  #browser: Browser | null = null;
  #windowId = 0;
  #wantsBounds = false;
  #settling = false;
  #afterChange = () => {};
  readonly #onChange: (previous: { mode: WindowMode; bounds: Rectangle; isFocused: boolean }) => void;

  constructor(
    bounds: Rectangle,
    onChange: (previous: { mode: WindowMode; bounds: Rectangle; isFocused: boolean }) => void,
  ) {
    this.bounds = bounds;
    this.normalBounds = bounds;
    this.#onChange = onChange;
  }

  async attach(browser: Browser) {
    const { windowId } = await browser.connection.send('Browser.getWindowForTarget', {
      targetId: browser.targetId,
    });
    this.#windowId = windowId;
    this.frame = await findFrame(browser.pid, (state) => this.#follow(state));
    this.#browser = browser;
    if (this.mode === 'normal') this.#follow(this.frame.state);
    else void this.#settle();
  }

  setMode(mode: WindowMode) {
    this.mode = mode;
    void this.#settle();
  }

  setBounds(bounds: Rectangle) {
    this.normalBounds = bounds;
    if (this.mode === 'normal') this.bounds = bounds;
    this.#wantsBounds = true;
    void this.#settle();
  }

  #follow(state: FrameState) {
    this.#afterChange();
    if (this.#settling) return;
    const previous = { mode: this.mode, bounds: this.bounds, isFocused: this.isFocused };
    this.mode = modeOf(state);
    this.isFocused = state.focused;
    if (this.mode !== 'minimized') this.bounds = state.bounds;
    if (this.mode === 'normal') this.normalBounds = state.bounds;
    this.#onChange(previous);
  }

  async #settle() {
    const { frame } = this;
    if (this.#settling || !frame) return;
    this.#settling = true;
    const before = { mode: modeOf(frame.state), bounds: frame.state.bounds };
    // The host's next calls in the same turn belong to the same wish.
    await new Promise((resolve) => setImmediate(resolve));
    for (let step = 0; step < settleSteps; step += 1) {
      const current = modeOf(frame.state);
      if (current !== this.mode) {
        // Chromium changes between two special states by way of the normal one only.
        await this.#change({ windowState: current === 'normal' ? this.mode : 'normal' });
      } else if (this.mode === 'normal' && this.#wantsBounds) {
        this.#wantsBounds = false;
        if (sameBounds(frame.state.bounds, this.normalBounds)) break;
        const { x, y, width, height } = this.normalBounds;
        await this.#change({ left: x, top: y, width, height });
      } else {
        break;
      }
    }
    this.#wantsBounds = false;
    this.#settling = false;
    this.mode = before.mode;
    this.bounds = before.bounds;
    this.#follow(frame.state);
  }

  async #change(bounds: {
    windowState?: WindowMode;
    left?: number;
    top?: number;
    width?: number;
    height?: number;
  }) {
    const changed = new Promise<void>((resolve) => {
      this.#afterChange = resolve;
      setTimeout(resolve, settleStepMs);
    });
    await this.#browser?.connection
      .send('Browser.setWindowBounds', { windowId: this.#windowId, bounds })
      .catch(() => {});
    await changed;
  }
}
