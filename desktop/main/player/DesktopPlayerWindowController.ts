import type { BrowserWindow, Event, Input, Rectangle } from 'electron';
import { adoptHostMinimumSize, createHostWindow, setHostFullScreen } from './hostWindow';
import { createWindowAlignment, type WindowAlignment } from './windowAlignment';
import {
  resolveDesktopPlayerFullscreenAction,
  shouldUseDesktopPlayerFullscreenForMaximize,
} from './windowRules';

const { platform } = process;
const isMac = platform === 'darwin';
/** True on Linux, where the main window keeps the system's frame while it lies over the video. */
const isOverlayFramed = platform === 'linux';
const demotionDelayMs = 50;

interface PlayerWindow {
  readonly host: BrowserWindow;
  /**
   * The main window. While the player is open, it lies over the content of `host`, the window with the video.
   */
  readonly overlay: BrowserWindow;
  /** The main window's state before the player opened; `end` restores it. */
  readonly snapshot: {
    readonly bounds: Rectangle;
    readonly fullScreen: boolean;
    readonly maximized: boolean;
    readonly visible: boolean;
    readonly minimumSize: readonly number[];
  };
  readonly alignment: WindowAlignment;
  readonly requestClose: () => void;
  readonly syncSurface: () => void;
  removeOverlayHandlers: () => void;
  activated: boolean;
  overlayAttached: boolean;
  fullScreen: boolean;
  togglingFullScreen: boolean;
  closeRequested: boolean;
}

/**
 * Makes one player window out of two. libmpv draws into `host`, and the transparent main window, `overlay`,
 * lies exactly over the content of `host`.
 */
export class DesktopPlayerWindowController {
  private active: PlayerWindow | null = null;
  private appIsQuitting = false;

  get hostWindow() {
    const host = this.active?.host;
    return host && !host.isDestroyed() ? host : null;
  }

  /** Creates the window for the video, still hidden. */
  open(overlay: BrowserWindow, title: string, requestClose: () => void, syncSurface: () => void = () => {}) {
    this.end();
    const fullScreen = overlay.isFullScreen();
    const maximized = overlay.isMaximized();
    const snapshot = {
      bounds: fullScreen || maximized ? overlay.getNormalBounds() : overlay.getBounds(),
      fullScreen,
      maximized,
      visible: overlay.isVisible(),
      minimumSize: overlay.getMinimumSize(),
    };
    const host = createHostWindow(overlay.getBounds(), title);
    const record: PlayerWindow = {
      host,
      overlay,
      snapshot,
      alignment: createWindowAlignment(host, overlay),
      requestClose,
      syncSurface,
      removeOverlayHandlers: () => {},
      activated: false,
      overlayAttached: false,
      fullScreen: false,
      togglingFullScreen: false,
      closeRequested: false,
    };
    this.active = record;
    this.followHost(record);
    return host;
  }

  /** Shows the video window with the main window over it. Returns false if there is no player window. */
  activate() {
    const record = this.active;
    if (!record || !this.isAlive(record)) return false;
    if (record.activated) return true;
    record.activated = true;
    const { host, overlay, snapshot } = record;
    leaveSpecialStates(overlay);
    this.followOverlay(record);
    if (isMac) overlay.setWindowButtonVisibility(false);
    overlay.setSkipTaskbar(true);
    adoptHostMinimumSize(overlay, host);
    overlay.setParentWindow(host);
    record.overlayAttached = true;
    host.show();
    if (snapshot.fullScreen) this.setPlayerFullScreen(record, true);
    else if (snapshot.maximized && !isMac) host.maximize();
    this.syncOverlay(record);
    overlay.show();
    overlay.focus();
    return true;
  }

  /** Ends the player window and puts the main window back as it was. */
  end() {
    const record = this.active;
    if (!record) return;
    this.active = null;
    const { host, overlay, snapshot } = record;
    if (!overlay.isDestroyed()) {
      record.removeOverlayHandlers();
      this.detachOverlay(record);
      overlay.setAlwaysOnTop(false);
      overlay.setSkipTaskbar(false);
      if (isMac) overlay.setWindowButtonVisibility(true);
      leaveSpecialStates(overlay);
      overlay.setBounds(snapshot.bounds, false);
      const [minimumWidth = 0, minimumHeight = 0] = snapshot.minimumSize;
      overlay.setMinimumSize(minimumWidth, minimumHeight);
      if (snapshot.maximized) overlay.maximize();
      if (snapshot.fullScreen) overlay.setFullScreen(true);
      if (snapshot.visible) {
        overlay.show();
        overlay.focus();
      }
    }
    if (!host.isDestroyed()) {
      if (record.fullScreen) setHostFullScreen(host, false);
      host.destroy();
    }
  }

  /** After this call, windows close without asking the page first. */
  prepareForAppQuit() {
    this.appIsQuitting = true;
    this.end();
  }

  /** Returns false for an earlier player window, whose events and timers can still arrive. */
  private isAlive(record: PlayerWindow) {
    return record === this.active && !record.host.isDestroyed() && !record.overlay.isDestroyed();
  }

  private isShown(record: PlayerWindow) {
    return this.isAlive(record) && record.activated && !record.host.isMinimized();
  }

  private followHost(record: PlayerWindow) {
    const { host, overlay } = record;
    const sync = () => this.syncOverlay(record);
    const noteFullScreen = (enabled: boolean) => () => {
      record.fullScreen = enabled;
      sync();
    };
    const follow = () => this.syncOverlay(record, record.alignment.follow);
    host.on('move', follow);
    host.on('resize', follow);
    host.on('unmaximize', follow);
    host.on('focus', () => this.promoteOverlay(record));
    host.on('blur', () => this.scheduleOverlayDemotion(record));
    host.on('enter-full-screen', noteFullScreen(true));
    host.on('leave-full-screen', noteFullScreen(false));
    host.on('maximize', () => {
      if (!this.isAlive(record)) return;
      if (record.togglingFullScreen || !shouldUseDesktopPlayerFullscreenForMaximize(platform)) return sync();
      host.unmaximize();
      this.setPlayerFullScreen(record, true);
    });
    host.on('minimize', () => {
      if (this.isAlive(record)) overlay.hide();
    });
    host.on('restore', () => {
      if (!this.isAlive(record)) return;
      if (overlay.isMinimized()) overlay.restore();
      overlay.show();
      sync();
      overlay.focus();
    });
    host.on('close', (event) => this.answerClose(record, event));
    host.on('closed', () => {
      if (record === this.active) this.active = null;
    });
  }

  private followOverlay(record: PlayerWindow) {
    const { host, overlay } = record;
    const { webContents } = overlay;
    // The user can also move or resize the overlay itself: on Linux by its frame, on Windows by the title bar
    // that the page draws.
    const onMove = () => {
      if (this.isShown(record) && !record.fullScreen && !overlay.isMinimized())
        record.alignment.follow(overlay);
    };
    const handlers = Object.entries({
      close: (event: Event) => this.answerClose(record, event),
      focus: () => this.promoteOverlay(record),
      blur: () => this.scheduleOverlayDemotion(record),
      move: onMove,
      resize: onMove,
      minimize: () => this.isShown(record) && host.minimize(),
      restore: () => this.isAlive(record) && host.isMinimized() && host.restore(),
    });
    const onInput = (event: Event, input: Input) => {
      if (input.type !== 'keyDown' || !this.isAlive(record)) return;
      const action = resolveDesktopPlayerFullscreenAction(input, record.fullScreen, platform);
      if (!action) return;
      event.preventDefault();
      this.setPlayerFullScreen(record, action === 'toggle' && !record.fullScreen);
    };
    for (const [name, handler] of handlers) overlay.on(name as 'close', handler);
    webContents.on('before-input-event', onInput);
    record.removeOverlayHandlers = () => {
      for (const [name, handler] of handlers) overlay.off(name as 'close', handler);
      if (!webContents.isDestroyed()) webContents.off('before-input-event', onInput);
    };
  }

  private answerClose(record: PlayerWindow, event: Event) {
    if (record !== this.active || this.appIsQuitting) return;
    event.preventDefault();
    this.requestPlaybackClose(record);
  }

  /** Asks the page to close the playback, which then ends the player window too. */
  private requestPlaybackClose(record: PlayerWindow) {
    if (record !== this.active || record.closeRequested) return;
    record.closeRequested = true;
    this.detachOverlay(record);
    record.requestClose();
  }

  private syncOverlay(record: PlayerWindow, align = record.alignment.lead) {
    if (!this.isShown(record)) return;
    const { host, overlay, fullScreen } = record;
    // The overlay loses its frame only when the overlay itself is in fullscreen.
    if (isOverlayFramed && overlay.isFullScreen() !== fullScreen) overlay.setFullScreen(fullScreen);
    align(host);
    record.syncSurface();
    overlay.moveTop();
  }

  private promoteOverlay(record: PlayerWindow) {
    if (!this.isShown(record)) return;
    record.overlay.setAlwaysOnTop(true, 'floating');
    record.overlay.moveTop();
  }

  /** Lets other windows cover the player, unless the focus only moved between host and overlay. */
  private scheduleOverlayDemotion(record: PlayerWindow) {
    setTimeout(() => {
      if (!this.isAlive(record) || record.host.isFocused() || record.overlay.isFocused()) return;
      record.overlay.setAlwaysOnTop(false);
    }, demotionDelayMs);
  }

  private setPlayerFullScreen(record: PlayerWindow, enabled: boolean) {
    if (!this.isAlive(record) || record.fullScreen === enabled) return;
    record.togglingFullScreen = true;
    record.fullScreen = enabled;
    setHostFullScreen(record.host, enabled);
    setTimeout(() => {
      if (!this.isAlive(record)) return;
      record.togglingFullScreen = false;
      this.syncOverlay(record);
      this.promoteOverlay(record);
      record.overlay.focus();
    }, 0);
  }

  private detachOverlay(record: PlayerWindow) {
    if (!record.overlayAttached || record.overlay.isDestroyed()) return;
    record.overlay.setParentWindow(null);
    record.overlayAttached = false;
  }
}

function leaveSpecialStates(window: BrowserWindow) {
  if (window.isFullScreen()) window.setFullScreen(false);
  if (window.isMaximized()) window.unmaximize();
}
