import type { Rectangle } from 'electron';
import { ask, currentDisplay, readNumbers, watchWindow } from './display';

export interface FrameState {
  readonly bounds: Rectangle;
  readonly minimized: boolean;
  readonly maximized: boolean;
  readonly fullScreen: boolean;
  readonly focused: boolean;
}

export interface MinimumSize {
  readonly width: number;
  readonly height: number;
}

/** Chromium's window as the X server knows it. */
export interface Frame {
  readonly id: number;
  /** The window manager's frame around the window, or the window itself when it has no frame. */
  readonly outerId: number;
  readonly state: FrameState;
  focus(): void;
  minimize(): void;
  setBounds(bounds: Rectangle): void;
  setMaximized(enabled: boolean): void;
  setFullScreen(enabled: boolean): void;
  setTitle(title: string): void;
}

const iconic = 3;
// These numbers tell the window manager who sends a request. A pager, which is a program that switches
// between windows, can always give a window the focus.
const ofApplication = 1;
const ofPager = 2;
// The flags mean: x, y, width and height are all given, and the position is the content's, not the frame's.
const positionOfContent = 10 | (0b1111 << 8);
const hasMinimumSize = 1 << 4;
const findTimeoutMs = 20_000;

async function children(id: number): Promise<number[]> {
  const { client } = currentDisplay();
  return ask<{ children: number[] }>((done) => client.QueryTree(id, done)).then(
    (tree) => tree.children,
    () => [],
  );
}

/** Finds the Chromium window that shows the page. Chromium's other windows are tiny, so they are skipped. */
async function findWindow(pid: number): Promise<number> {
  const { root, atoms } = currentDisplay();
  const deadline = Date.now() + findTimeoutMs;
  while (Date.now() < deadline) {
    const outer = await children(root);
    const inner = await Promise.all(outer.map(children));
    for (const id of [...inner.flat(), ...outer]) {
      const [owner] = await readNumbers(id, atoms._NET_WM_PID).catch(() => []);
      if (owner !== pid) continue;
      const { client } = currentDisplay();
      const size = await ask<{ width: number }>((done) => client.GetGeometry(id, done)).catch(() => null);
      if (size && size.width > 100) return id;
    }
    await new Promise((resolve) => setTimeout(resolve, 30));
  }
  throw new Error('The window of the web view did not appear.');
}

/**
 * Writes the window's minimum size into the hints that the window manager reads, because Chromium writes
 * another size there.
 */
async function limitSize(id: number, { width, height }: MinimumSize) {
  const { client } = currentDisplay();
  const { WM_NORMAL_HINTS = 0, WM_SIZE_HINTS = 0 } = client.atoms;
  const [flags = 0, x = 0, y = 0, oldWidth = 0, oldHeight = 0, minWidth, minHeight, ...others] =
    await readNumbers(id, WM_NORMAL_HINTS);
  if (minWidth === width && minHeight === height) return;
  const hints = [flags | hasMinimumSize, x, y, oldWidth, oldHeight, width, height, ...others];
  client.ChangeProperty(0, id, WM_NORMAL_HINTS, WM_SIZE_HINTS, 32, hints);
}

async function readState(id: number): Promise<FrameState> {
  const { client, root, atoms } = currentDisplay();
  const [size, place, states, focus] = await Promise.all([
    ask<{ width: number; height: number }>((done) => client.GetGeometry(id, done)),
    ask<{ destX: number; destY: number }>((done) => client.TranslateCoordinates(id, root, 0, 0, done)),
    readNumbers(id, atoms._NET_WM_STATE),
    ask<{ focus: number }>((done) => client.GetInputFocus(done)),
  ]);
  return {
    bounds: { x: place.destX, y: place.destY, width: size.width, height: size.height },
    minimized: states.includes(atoms._NET_WM_STATE_HIDDEN),
    maximized: states.includes(atoms._NET_WM_STATE_MAXIMIZED_VERT),
    fullScreen: states.includes(atoms._NET_WM_STATE_FULLSCREEN),
    focused: focus.focus === id,
  };
}

/** Finds the window of the Chromium process `pid`, and calls `onChange` after each change of the window. */
export async function findFrame(
  pid: number,
  getMinimumSize: () => MinimumSize,
  onChange: (next: FrameState, previous: FrameState) => void,
): Promise<Frame> {
  const { client, root, atoms } = currentDisplay();
  const id = await findWindow(pid);
  const { parent } = await ask<{ parent: number }>((done) => client.QueryTree(id, done));
  const outerId = parent === root ? id : parent;
  let state = await readState(id);

  // Dragging a window causes many events. Only one `look` runs at a time, and an event that comes meanwhile
  // makes it read the window's state once more.
  let looking = false;
  let lookAgain = false;
  const look = async () => {
    lookAgain = true;
    if (looking) return;
    looking = true;
    while (lookAgain) {
      lookAgain = false;
      await limitSize(id, getMinimumSize()).catch(() => {});
      const next = await readState(id).catch(() => null);
      if (!next) break;
      const previous = state;
      state = next;
      onChange(next, previous);
    }
    looking = false;
  };
  watchWindow(id, look);
  void look();
  if (outerId !== id) watchWindow(outerId, look);

  const tellManager = (message: number, ...data: number[]) =>
    client.SendClientMessage(root, id, message, 32, data);
  const changeState = (enabled: boolean, ...states: [number, number?]) =>
    tellManager(atoms._NET_WM_STATE, enabled ? 1 : 0, states[0], states[1] ?? 0, ofApplication);

  return {
    id,
    outerId,
    get state() {
      return state;
    },
    focus: () => tellManager(atoms._NET_ACTIVE_WINDOW, ofPager),
    minimize: () => tellManager(atoms.WM_CHANGE_STATE, iconic),
    setBounds: ({ x, y, width, height }) =>
      tellManager(atoms._NET_MOVERESIZE_WINDOW, positionOfContent, x, y, width, height),
    setMaximized: (enabled) =>
      changeState(enabled, atoms._NET_WM_STATE_MAXIMIZED_VERT, atoms._NET_WM_STATE_MAXIMIZED_HORZ),
    setFullScreen: (enabled) => changeState(enabled, atoms._NET_WM_STATE_FULLSCREEN),
    setTitle: (title) =>
      client.ChangeProperty(0, id, atoms._NET_WM_NAME, atoms.UTF8_STRING, 8, Buffer.from(title)),
  };
}
