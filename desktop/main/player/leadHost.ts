import { type BrowserWindow, type Rectangle, screen } from 'electron';
import { type ArrangedWindows, type Arrangement, listen } from './arrangement';
import { minimumPlayerSize } from './hostWindow';
import { resolveVisiblePart } from './windowRules';

/** After this time, the window manager has usually applied what was asked for, and reported it. */
const settlingMs = 300;
/** After this time, the window manager has reported that a window was minimised. */
const minimisingMs = 100;

/**
 * For Linux: the main window keeps its frame and its place, and the video's window, which has no frame, follows
 * it.
 */
export function leadHost({ host, overlay, syncSurface }: ArrangedWindows): Arrangement {
  const wasFullScreen = overlay.isFullScreen();
  const [minimumWidth = 0, minimumHeight = 0] = overlay.getMinimumSize();
  let settling: NodeJS.Timeout | undefined;
  let focusing: NodeJS.Timeout | undefined;

  const follow = () => {
    if (settling || overlay.isFullScreen()) return;
    // `getContentBounds` would still return the old size while "resize" is reported. `getBounds` is never late,
    // and leaves out the window manager's frame.
    const bounds = overlay.getBounds();
    const workAreas = screen.getAllDisplays().map(({ workArea }) => workArea);
    host.setBounds(resolveVisiblePart(bounds, workAreas));
  };

  function setHostFullScreen(enabled: boolean) {
    // GNOME refuses fullscreen to a window that can't be resized.
    host.setResizable(true);
    host.setFullScreen(enabled);
  }

  function setFullScreen(enabled: boolean) {
    const bounds = overlay.getNormalBounds();
    clearTimeout(settling);
    setHostFullScreen(enabled);
    // Xfce's window manager refuses fullscreen to a child window.
    overlay.setParentWindow(null);
    overlay.setFullScreen(enabled);
    settling = setTimeout(() => {
      settling = undefined;
      if (!overlay.isMinimized()) overlay.setParentWindow(host);
      if (!enabled) correctPlace(overlay, bounds);
      follow();
    }, settlingMs);
  }

  const stopFollowingOverlay = listen(overlay, {
    move: follow,
    resize: follow,
    // The video's window has no entry in the taskbar, and GNOME minimises such a window only with its parent.
    minimize() {
      overlay.setParentWindow(null);
      host.setParentWindow(overlay);
    },
    restore() {
      host.setParentWindow(null);
      overlay.setParentWindow(host);
    },
  });
  const stopFollowingHost = listen(host, {
    resize: syncSurface,
    minimize: () => overlay.isMinimized() || overlay.minimize(),
    // Only the interface answers to keys, so the main window takes the focus from the video's window. It waits a
    // moment, because the video's window also gets the focus while the main window is being minimised.
    focus() {
      clearTimeout(focusing);
      focusing = setTimeout(
        () => host.isFocused() && !overlay.isMinimized() && overlay.focus(),
        minimisingMs,
      );
    },
  });
  overlay.setMinimumSize(minimumPlayerSize.width, minimumPlayerSize.height);
  host.show();
  if (wasFullScreen) setHostFullScreen(true);
  follow();
  return {
    isFullScreen: () => overlay.isFullScreen(),
    setFullScreen,
    end() {
      clearTimeout(settling);
      clearTimeout(focusing);
      stopFollowingOverlay();
      stopFollowingHost();
      if (overlay.isDestroyed()) return;
      const isFullScreen = overlay.isFullScreen();
      const { width, height, ...place } = isFullScreen ? overlay.getNormalBounds() : overlay.getBounds();
      const bounds = {
        ...place,
        width: Math.max(width, minimumWidth),
        height: Math.max(height, minimumHeight),
      };
      overlay.setMinimumSize(minimumWidth, minimumHeight);
      if (isFullScreen !== wasFullScreen) {
        overlay.setFullScreen(wasFullScreen);
        setTimeout(() => correctPlace(overlay, bounds), settlingMs);
      } else if (width < minimumWidth || height < minimumHeight) overlay.setBounds(bounds);
    },
  };
}

/**
 * After fullscreen, a window manager may report the window's old place after its new one, and Electron then
 * believes the old one. `setBounds` makes the window manager report the right place again. `bounds` are those
 * that the window should have now.
 */
function correctPlace(window: BrowserWindow, bounds: Rectangle) {
  if (window.isDestroyed()) return;
  const { x, y, width, height } = window.getBounds();
  // A window with another size has changed again in the meantime, and lies elsewhere for a reason.
  const hasSameSize = width === bounds.width && height === bounds.height;
  if (hasSameSize && (x !== bounds.x || y !== bounds.y)) window.setBounds(bounds);
}
