import x11, { type XClient, type XEvent } from 'x11';

const atomNames = [
  '_NET_ACTIVE_WINDOW',
  '_NET_MOVERESIZE_WINDOW',
  '_NET_WM_CM_S0',
  '_NET_WM_NAME',
  '_NET_WM_PID',
  '_NET_WM_STATE',
  '_NET_WM_STATE_ABOVE',
  '_NET_WM_STATE_FULLSCREEN',
  '_NET_WM_STATE_HIDDEN',
  '_NET_WM_STATE_MAXIMIZED_HORZ',
  '_NET_WM_STATE_MAXIMIZED_VERT',
  'UTF8_STRING',
  'WM_CHANGE_STATE',
] as const;

type AtomName = (typeof atomNames)[number];

export interface Display {
  readonly client: XClient;
  readonly root: number;
  readonly size: { readonly width: number; readonly height: number };
  readonly atoms: Readonly<Record<AtomName, number>>;
}

let display: Display | null = null;

const watchers = new Map<number, (event: XEvent) => void>();

/** Sends a request to the X server and resolves to its answer. */
export function ask<T>(request: (answer: (error: Error | null, result: T) => void) => void): Promise<T> {
  return new Promise((resolve, reject) => {
    request((error, result) => (error ? reject(error) : resolve(result)));
  });
}

export async function openDisplay(): Promise<Display> {
  if (display) return display;
  const { client, screen } = await ask(x11.createClient);
  const [first] = screen;
  if (!first) throw new Error('The X display has no screen.');
  // Other programs can close their windows at any time, so a request about a closed window is not a failure.
  client.on('error', () => {});
  client.on('event', (event: XEvent) => watchers.get(event.wid)?.(event));
  const atoms = await Promise.all(
    atomNames.map(async (name) => [name, await ask<number>((done) => client.InternAtom(false, name, done))]),
  );
  display = {
    client,
    root: first.root,
    size: { width: first.pixel_width, height: first.pixel_height },
    atoms: Object.fromEntries(atoms),
  };
  return display;
}

/** Returns the display that `openDisplay` has opened. Throws if the application isn't ready yet. */
export function currentDisplay(): Display {
  if (!display) throw new Error('Windows can be used once the application is ready.');
  return display;
}

export function closeDisplay() {
  display?.client.close();
  display = null;
}

/**
 * Calls `listener` when the window changes its place, size or properties, and when it gets or loses the
 * focus.
 */
export function watchWindow(id: number, listener: (event: XEvent) => void) {
  const { StructureNotify = 0, PropertyChange = 0, FocusChange = 0 } = x11.eventMask;
  currentDisplay().client.ChangeWindowAttributes(id, {
    eventMask: StructureNotify | PropertyChange | FocusChange,
  });
  watchers.set(id, listener);
}

/**
 * Returns the 32-bit numbers in a window's property, or an empty list if the window doesn't have the
 * property.
 */
export async function readNumbers(id: number, property: number): Promise<number[]> {
  const { client } = currentDisplay();
  const { data } = await ask<{ data: Buffer }>((done) =>
    client.GetProperty(0, id, property, 0, 0, 256, done),
  );
  return Array.from({ length: Math.floor(data.length / 4) }, (_, index) => data.readUInt32LE(index * 4));
}
