import type { BrowserWindow } from 'electron';
import { type ArrangedWindows, type Arrangement, listen } from './arrangement';
import { adoptHostMinimumSize } from './hostWindow';
import { createWindowAlignment } from './windowAlignment';

const isMac = process.platform === 'darwin';

/**
 * For Windows and macOS: the video's window has the frame, and the main window lies over its content. `end`
 * puts the main window back as it was.
 */
export function coverHost({ host, overlay, syncSurface }: ArrangedWindows): Arrangement {
  const wasFullScreen = overlay.isFullScreen();
  const wasMaximized = overlay.isMaximized();
  const bounds = wasFullScreen || wasMaximized ? overlay.getNormalBounds() : overlay.getBounds();
  const [minimumWidth = 0, minimumHeight = 0] = overlay.getMinimumSize();
  const alignment = createWindowAlignment(host, overlay);
  let isFullScreen = false;
  let settling: NodeJS.Timeout | undefined;

  const sync = (align = alignment.lead) => {
    if (host.isMinimized()) return;
    align(host);
    syncSurface();
  };
  const follow = () => sync(alignment.follow);
  const noteFullScreen = (enabled: boolean) => {
    isFullScreen = enabled;
    sync();
  };

  function setFullScreen(enabled: boolean) {
    if (isFullScreen === enabled) return;
    isFullScreen = enabled;
    setHostFullScreen(host, enabled);
    clearTimeout(settling);
    settling = setTimeout(() => {
      settling = undefined;
      sync();
      overlay.focus();
    }, 0);
  }

  const stopFollowingHost = listen(host, {
    // Only the interface answers to keys, so the main window takes the focus from the video's window.
    focus: () => overlay.focus(),
    move: follow,
    resize: follow,
    unmaximize: follow,
    restore: () => sync(),
    'enter-full-screen': () => noteFullScreen(true),
    'leave-full-screen': () => noteFullScreen(false),
    // Maximising the player makes it fullscreen.
    maximize() {
      if (settling) return sync();
      host.unmaximize();
      setFullScreen(true);
    },
  });
  // On Windows the user can also move the main window itself, by the title bar that the page draws.
  const followOverlay = () => {
    if (!isFullScreen && !host.isMinimized() && !overlay.isMinimized()) alignment.follow(overlay);
  };

  leaveSpecialStates(overlay);
  const stopFollowingOverlay = listen(overlay, {
    move: followOverlay,
    resize: followOverlay,
    // On macOS the main window ignores new bounds until it has left its own fullscreen.
    'leave-full-screen': () => sync(),
  });
  if (isMac) overlay.setWindowButtonVisibility(false);
  overlay.setSkipTaskbar(true);
  adoptHostMinimumSize(overlay, host);
  host.show();
  if (wasFullScreen) setFullScreen(true);
  else if (wasMaximized && !isMac) host.maximize();
  sync();

  return {
    isFullScreen: () => isFullScreen,
    setFullScreen,
    end() {
      clearTimeout(settling);
      stopFollowingHost();
      stopFollowingOverlay();
      if (isFullScreen && !host.isDestroyed()) setHostFullScreen(host, false);
      if (overlay.isDestroyed()) return;
      overlay.setSkipTaskbar(false);
      if (isMac) overlay.setWindowButtonVisibility(true);
      leaveSpecialStates(overlay);
      overlay.setBounds(bounds, false);
      overlay.setMinimumSize(minimumWidth, minimumHeight);
      if (wasMaximized) overlay.maximize();
      if (wasFullScreen) overlay.setFullScreen(true);
    },
  };
}

function setHostFullScreen(host: BrowserWindow, enabled: boolean) {
  if (!isMac) return host.setFullScreen(enabled);
  // When fullscreen ends, Electron puts the window back where `setBounds` has last put it.
  if (enabled) host.setBounds(host.getBounds());
  host.setSimpleFullScreen(enabled);
}

function leaveSpecialStates(window: BrowserWindow) {
  if (window.isFullScreen()) window.setFullScreen(false);
  if (window.isMaximized()) window.unmaximize();
}
