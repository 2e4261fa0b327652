import { isDeepStrictEqual } from 'node:util';
import type { BrowserWindow } from 'electron';
import { resolveDesktopPlayerOverlayBounds } from './windowRules';

/** For this long after `lead` has moved a window, the system may still report that move. */
const echoMs = 250;

/** Keeps the contents of two windows exactly on top of each other, whichever of them the user moves. */
export function createWindowAlignment(first: BrowserWindow, second: BrowserWindow) {
  let moved: { readonly window: BrowserWindow; readonly at: number } | null = null;

  function lead(leader: BrowserWindow) {
    const follower = leader === first ? second : first;
    moved = { window: follower, at: Date.now() };
    if (follower.isFullScreen()) return;
    // A maximised window ignores new bounds.
    if (follower.isMaximized()) follower.unmaximize();
    follower.setContentBounds(resolveDesktopPlayerOverlayBounds(leader.getContentBounds()), false);
  }

  return {
    /** Gives the other window the place and size of `leader`. */
    lead,
    /**
     * Calls `lead` after the user has moved or resized `window`. The system also reports the moves that
     * `lead` itself makes, and `follow` must ignore them.
     */
    follow(window: BrowserWindow) {
      const isEcho = moved?.window === window && Date.now() - moved.at < echoMs;
      // On macOS the system moves a child window with its parent, so the two may already be aligned.
      const isAligned = isDeepStrictEqual(first.getContentBounds(), second.getContentBounds());
      if (!isEcho && !isAligned) lead(window);
    },
  };
}

export type WindowAlignment = ReturnType<typeof createWindowAlignment>;
