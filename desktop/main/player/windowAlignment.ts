import { isDeepStrictEqual } from 'node:util';
import type { BrowserWindow } from 'electron';
import { resolveDesktopPlayerOverlayBounds } from './windowRules';

/** How long after a window was moved by us the system may still report that move. */
const echoMs = 250;

/**
 * Keeps the contents of two windows on top of each other, whichever of them the user moves. The system reports a
 * move of ours late and just like one of the user's. Following that report would pull back the window that is
 * being dragged, so the window that was moved last can't lead for a moment.
 */
export function createWindowAlignment(first: BrowserWindow, second: BrowserWindow) {
  let moved: { readonly window: BrowserWindow; readonly at: number } | null = null;

  function lead(leader: BrowserWindow) {
    const follower = leader === first ? second : first;
    moved = { window: follower, at: Date.now() };
    if (follower.isFullScreen()) return;
    // A maximised window takes no bounds.
    if (follower.isMaximized()) follower.unmaximize();
    follower.setContentBounds(resolveDesktopPlayerOverlayBounds(leader.getContentBounds()), false);
  }

  return {
    /** Brings the other window to this one. */
    lead,
    /** The same after a reported move or resize, unless that was our own. */
    follow(window: BrowserWindow) {
      const isEcho = moved?.window === window && Date.now() - moved.at < echoMs;
      // On macOS the system carries a child window along by itself.
      const isAligned = isDeepStrictEqual(first.getContentBounds(), second.getContentBounds());
      if (!isEcho && !isAligned) lead(window);
    },
  };
}

export type WindowAlignment = ReturnType<typeof createWindowAlignment>;
