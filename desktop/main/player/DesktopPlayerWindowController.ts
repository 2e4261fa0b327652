import type { BrowserWindow, Event, Input } from 'electron';
import { type Arrangement, listen } from './arrangement';
import { coverHost } from './coverHost';
import { createHostWindow } from './hostWindow';
import { leadHost } from './leadHost';
import { resolveDesktopPlayerFullscreenAction } from './windowRules';

const { platform } = process;
const isLinux = platform === 'linux';

interface PlayerWindow {
  readonly host: BrowserWindow;
  /**
   * The main window. While the player is open, it lies over the content of `host`, the window with the video.
   */
  readonly overlay: BrowserWindow;
  /** The main window's own title, which returns in the end. */
  readonly overlayTitle: string;
  readonly requestClose: () => void;
  readonly syncSurface: () => void;
  /** Null until the player is shown. */
  arrangement: Arrangement | null;
  stopListening: () => void;
  closeRequested: boolean;
}

/**
 * Makes one player window out of two. libmpv draws into `host`, and the transparent main window, `overlay`,
 * lies exactly over it. `overlay` is a child window of `host`, so the system always keeps it above `host`, and
 * hides and shows the two together.
 */
export class DesktopPlayerWindowController {
  private active: PlayerWindow | null = null;
  private appIsQuitting = false;

  get hostWindow() {
    const host = this.active?.host;
    return host && !host.isDestroyed() ? host : null;
  }

  /** Returns the open video window if the next video can use it too, or null. */
  findReusableHost(overlay: BrowserWindow) {
    const canGoOn = this.active?.overlay === overlay && !this.active.closeRequested;
    return canGoOn ? this.hostWindow : null;
  }

  /** Creates the window for the video, still hidden. */
  open(overlay: BrowserWindow, title: string, requestClose: () => void, syncSurface: () => void = () => {}) {
    this.end();
    const host = createHostWindow(overlay.getBounds(), !isLinux);
    this.active = {
      host,
      overlay,
      overlayTitle: overlay.getTitle(),
      requestClose,
      syncSurface,
      arrangement: null,
      stopListening: () => {},
      closeRequested: false,
    };
    this.setTitle(title);
    return host;
  }

  /** Names the window that has the title bar. KDE would add a number if both had the same name. */
  setTitle(title: string) {
    const titled = isLinux ? this.active?.overlay : this.active?.host;
    titled?.setTitle(title || 'Qelvo Player');
  }

  /** Shows the video window with the main window over it. Returns false if there is no player window. */
  activate() {
    const record = this.active;
    if (!record || record.host.isDestroyed() || record.overlay.isDestroyed()) return false;
    if (record.arrangement) return true;
    const { host, overlay } = record;
    overlay.setParentWindow(host);
    record.arrangement = (isLinux ? leadHost : coverHost)(record);
    this.follow(record, record.arrangement);
    overlay.show();
    overlay.focus();
    return true;
  }

  /** Ends the player window. The main window is then an ordinary window again. */
  end() {
    const record = this.active;
    if (!record) return;
    this.active = null;
    record.stopListening();
    detach(record);
    record.arrangement?.end();
    if (!record.overlay.isDestroyed()) record.overlay.setTitle(record.overlayTitle);
    if (!record.host.isDestroyed()) record.host.destroy();
  }

  /** After this call, windows close without asking the page first. */
  prepareForAppQuit() {
    this.appIsQuitting = true;
    this.end();
  }

  private follow(record: PlayerWindow, arrangement: Arrangement) {
    const { host, overlay } = record;
    const { webContents } = overlay;
    const close = (event: Event) => this.answerClose(record, event);
    const onInput = (event: Event, input: Input) => {
      if (input.type !== 'keyDown') return;
      const isFullScreen = arrangement.isFullScreen();
      const action = resolveDesktopPlayerFullscreenAction(input, isFullScreen, platform);
      if (!action) return;
      event.preventDefault();
      arrangement.setFullScreen(action === 'toggle' && !isFullScreen);
    };
    const comeBack = () => overlay.isMinimized() && overlay.restore();
    const stopFollowingHost = listen(host, {
      close,
      closed: () => this.end(),
      restore: comeBack,
      // On Windows, a fullscreen window reports this instead of "restore".
      'enter-full-screen': comeBack,
    });
    const stopFollowingOverlay = listen(overlay, {
      close,
      minimize: () => host.isMinimized() || host.minimize(),
      restore: () => host.isMinimized() && host.restore(),
    });
    webContents.on('before-input-event', onInput);
    record.stopListening = () => {
      stopFollowingHost();
      stopFollowingOverlay();
      if (!webContents.isDestroyed()) webContents.off('before-input-event', onInput);
    };
  }

  private answerClose(record: PlayerWindow, event: Event) {
    if (this.appIsQuitting) return;
    // The page is asked to end the playback, and the window closes after that.
    event.preventDefault();
    if (record.closeRequested) return;
    record.closeRequested = true;
    detach(record);
    record.requestClose();
  }
}

function detach({ overlay }: PlayerWindow) {
  if (!overlay.isDestroyed() && overlay.getParentWindow()) overlay.setParentWindow(null);
}
