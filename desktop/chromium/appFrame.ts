import type { Rectangle } from 'electron';
import { type Frame, type FrameState, findFrame, type MinimumSize } from './frame';

// How long `AppFrame.state` shows a requested change that the window manager hasn't applied.
const answerTimeoutMs = 500;

const sameBounds = (a: Rectangle, b: Rectangle) =>
  a.x === b.x && a.y === b.y && a.width === b.width && a.height === b.height;

/**
 * Changes an app window and knows its state. `state` shows a requested change at once, although the window
 * manager applies it a little later.
 */
export class AppFrame {
  frame: Frame | null = null;
  /** The window's place and size while it is neither maximised, minimised nor in fullscreen. */
  normalBounds: Rectangle;
  #asked: Partial<FrameState> = {};
  #isFlushing = false;
  readonly #onChange: (next: FrameState, previous: FrameState) => void;

  constructor(bounds: Rectangle, onChange: (next: FrameState, previous: FrameState) => void = () => {}) {
    this.normalBounds = bounds;
    this.#onChange = onChange;
  }

  get state(): FrameState {
    const initial = {
      bounds: this.normalBounds,
      minimized: false,
      maximized: false,
      fullScreen: false,
      focused: false,
    };
    const actual = this.frame?.state ?? initial;
    const state = { ...actual, ...this.#asked };
    // A maximised or fullscreen window uses the requested bounds only after it is restored.
    return state.maximized || state.fullScreen ? { ...state, bounds: actual.bounds } : state;
  }

  async attach(pid: number, getMinimumSize: () => MinimumSize) {
    this.frame = await findFrame(pid, getMinimumSize, (next, previous) => this.#follow(next, previous));
    if (Object.keys(this.#asked).length > 0) this.ask({});
  }

  ask(change: Partial<FrameState>) {
    this.#asked = { ...this.#asked, ...change };
    if (change.bounds) this.normalBounds = change.bounds;
    if (this.#isFlushing || !this.frame) return;
    this.#isFlushing = true;
    // The next change can undo this one, and then neither is sent.
    setImmediate(() => this.#flush());
  }

  #flush() {
    this.#isFlushing = false;
    const { frame } = this;
    if (!frame) return;
    const { state } = frame;
    const asked = this.state;
    if (asked.fullScreen !== state.fullScreen) frame.setFullScreen(asked.fullScreen);
    if (asked.maximized !== state.maximized) frame.setMaximized(asked.maximized);
    if (!asked.fullScreen && !asked.maximized && !sameBounds(asked.bounds, state.bounds)) {
      frame.setBounds(asked.bounds);
    }
    if (asked.minimized && !state.minimized) frame.minimize();
    if (!asked.minimized && state.minimized) frame.focus();
    setTimeout(() => {
      if (!this.#isFlushing) this.#asked = {};
    }, answerTimeoutMs);
  }

  #follow(next: FrameState, previous: FrameState) {
    if (!next.maximized && !next.fullScreen && !next.minimized) this.normalBounds = next.bounds;
    this.#onChange(next, previous);
  }
}
