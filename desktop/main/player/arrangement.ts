import type { BrowserWindow, Event } from 'electron';

/** How the player's two windows lie exactly on top of each other. Each system needs its own way. */
export interface Arrangement {
  readonly isFullScreen: () => boolean;
  readonly setFullScreen: (enabled: boolean) => void;
  /** Makes the main window an ordinary window again. If `host` still exists, destroy it only after this call. */
  readonly end: () => void;
}

export interface ArrangedWindows {
  /** The window with the video. */
  readonly host: BrowserWindow;
  /** The main window, which is transparent and lies over `host`. */
  readonly overlay: BrowserWindow;
  /** Fits the video into `host`, after `host` has got another size. */
  readonly syncSurface: () => void;
}

/** Calls each handler at the event that it is named after, until the returned function is called. */
export function listen(window: BrowserWindow, handlers: Readonly<Record<string, (event: Event) => void>>) {
  for (const [name, handler] of Object.entries(handlers)) window.on(name as 'close', handler);
  return () => {
    for (const [name, handler] of Object.entries(handlers)) window.off(name as 'close', handler);
  };
}
