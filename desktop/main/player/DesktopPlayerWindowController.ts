import { BrowserWindow, type Event, type Input, type Rectangle } from 'electron';
import {
  resolveDesktopPlayerFullscreenAction,
  resolveDesktopPlayerHostBounds,
  resolveDesktopPlayerOverlayBounds,
  shouldUseDesktopPlayerFullscreenForMaximize,
} from './windowRules';

const { platform } = process;
const isMac = platform === 'darwin';
const demotionDelayMs = 50;

const blankPage = `data:text/html;charset=utf-8,${encodeURIComponent(
  `<!doctype html><meta http-equiv="Content-Security-Policy" content="default-src 'none'; style-src 'unsafe-inline'">` +
    '<style>html,body{margin:0;width:100%;height:100%;overflow:hidden;background:#000}</style>',
)}`;

interface PlayerWindow {
  readonly host: BrowserWindow;
  /** The main window, which lies over the host's content while the player is up. */
  readonly overlay: BrowserWindow;
  /** How the main window was before, so that it can be put back. */
  readonly snapshot: {
    readonly bounds: Rectangle;
    readonly fullScreen: boolean;
    readonly maximized: boolean;
    readonly visible: boolean;
  };
  readonly requestClose: () => void;
  readonly syncSurface: (contentBounds: Rectangle) => void;
  removeOverlayHandlers: () => void;
  activated: boolean;
  overlayAttached: boolean;
  fullScreen: boolean;
  togglingFullScreen: boolean;
  closeRequested: boolean;
}

/**
 * Composes the player window: libmpv draws into a plain, opaque window with the system's own frame, and the
 * see-through main window lies exactly over its content. Handlers and timers of an earlier player may still
 * fire, so each of them acts only while its record is the active one.
 */
export class DesktopPlayerWindowController {
  private active: PlayerWindow | null = null;
  private appIsQuitting = false;

  get hostWindow() {
    const host = this.active?.host;
    return host && !host.isDestroyed() ? host : null;
  }

  /** Creates the window for the video, still hidden. */
  open(
    overlay: BrowserWindow,
    title: string,
    requestClose: () => void,
    syncSurface: (contentBounds: Rectangle) => void = () => {},
  ) {
    this.end();
    const fullScreen = overlay.isFullScreen();
    const maximized = overlay.isMaximized();
    const snapshot = {
      bounds: fullScreen || maximized ? overlay.getNormalBounds() : overlay.getBounds(),
      fullScreen,
      maximized,
      visible: overlay.isVisible(),
    };
    const host = createHostWindow(overlay.getBounds(), title);
    const record: PlayerWindow = {
      host,
      overlay,
      snapshot,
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
    // Nothing waits for the blank page: the video covers it.
    host.loadURL(blankPage).catch(() => {});
    return host;
  }

  /** Shows the video window with the main window over it; false when there is none to show. */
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

  /** From now on every window closes without a question. */
  prepareForAppQuit() {
    this.appIsQuitting = true;
    this.end();
  }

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
    host.on('move', sync);
    host.on('resize', sync);
    host.on('unmaximize', sync);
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
    const { overlay } = record;
    const { webContents } = overlay;
    const onClose = (event: Event) => this.answerClose(record, event);
    const onFocus = () => this.promoteOverlay(record);
    const onBlur = () => this.scheduleOverlayDemotion(record);
    const onInput = (event: Event, input: Input) => {
      if (input.type !== 'keyDown' || !this.isAlive(record)) return;
      const action = resolveDesktopPlayerFullscreenAction(input, record.fullScreen, platform);
      if (!action) return;
      event.preventDefault();
      this.setPlayerFullScreen(record, action === 'toggle' && !record.fullScreen);
    };
    overlay.on('close', onClose);
    overlay.on('focus', onFocus);
    overlay.on('blur', onBlur);
    webContents.on('before-input-event', onInput);
    record.removeOverlayHandlers = () => {
      overlay.off('close', onClose);
      overlay.off('focus', onFocus);
      overlay.off('blur', onBlur);
      if (!webContents.isDestroyed()) webContents.off('before-input-event', onInput);
    };
  }

  private answerClose(record: PlayerWindow, event: Event) {
    if (record !== this.active || this.appIsQuitting) return;
    event.preventDefault();
    this.requestPlaybackClose(record);
  }

  /** The interface closes playback, and that ends the player window. */
  private requestPlaybackClose(record: PlayerWindow) {
    if (record !== this.active || record.closeRequested) return;
    record.closeRequested = true;
    this.detachOverlay(record);
    record.requestClose();
  }

  private syncOverlay(record: PlayerWindow) {
    if (!this.isShown(record)) return;
    const contentBounds = record.host.getContentBounds();
    record.overlay.setBounds(resolveDesktopPlayerOverlayBounds(contentBounds), false);
    record.syncSurface(contentBounds);
    record.overlay.moveTop();
  }

  private promoteOverlay(record: PlayerWindow) {
    if (!this.isShown(record)) return;
    record.overlay.setAlwaysOnTop(true, 'floating');
    record.overlay.moveTop();
  }

  /** Lets other applications' windows come above the player, unless the focus only moved within it. */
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

function createHostWindow(mainWindowBounds: Rectangle, title: string) {
  const host = new BrowserWindow({
    ...resolveDesktopPlayerHostBounds(mainWindowBounds),
    minWidth: 800,
    minHeight: 500,
    show: false,
    title: title || 'Qelvo Player',
    autoHideMenuBar: true,
    // On macOS only an opaque window has a title bar that can be dragged and buttons that work.
    backgroundColor: '#000000',
    // Native fullscreen on macOS moves the window to another Space and leaves the overlay behind.
    fullscreenable: !isMac,
    webPreferences: {
      sandbox: true,
      contextIsolation: true,
      nodeIntegration: false,
      webSecurity: true,
      allowRunningInsecureContent: false,
    },
  });
  host.webContents.setWindowOpenHandler(() => ({ action: 'deny' }));
  host.webContents.on('will-navigate', (event) => event.preventDefault());
  return host;
}

function setHostFullScreen(host: BrowserWindow, enabled: boolean) {
  if (isMac) host.setSimpleFullScreen(enabled);
  else host.setFullScreen(enabled);
}

function leaveSpecialStates(window: BrowserWindow) {
  if (window.isFullScreen()) window.setFullScreen(false);
  if (window.isMaximized()) window.unmaximize();
}
