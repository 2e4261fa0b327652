import { EventEmitter } from 'node:events';
import path from 'node:path';
import type { BrowserWindowConstructorOptions, BrowserWindow as ElectronWindow, Rectangle } from 'electron';
import { app } from './app';
import { AppFrame } from './appFrame';
import { type Browser, launchBrowser } from './browser';
import { currentDisplay } from './display';
import type { ElectronPart } from './electronPart';
import { createEvent } from './event';
import type { FrameState, MinimumSize } from './frame';
import { keyColor, startKeying, stopKeying } from './keying';
import { openWindows } from './openWindows';
import { createVideoWindow, type VideoWindow } from './videoWindow';
import { WebContents } from './webContents';

/**
 * With a `preload` script, this is an app window, which shows a page in Chromium. Without one, it is a player
 * window: a black area for the video, which lies beneath the app window.
 */
export class BrowserWindow
  extends EventEmitter
  implements
    ElectronPart<ElectronWindow, 'webContents' | 'getParentWindow' | 'getChildWindows' | 'setParentWindow'>
{
  static getAllWindows = () => [...openWindows].filter((window) => window instanceof BrowserWindow);
  static fromWebContents = (contents: WebContents) =>
    BrowserWindow.getAllWindows().find((window) => window.webContents === contents) ?? null;

  readonly webContents: WebContents;
  readonly #video: VideoWindow | null = null;
  readonly #frame: AppFrame;
  #browser: Browser | null = null;
  /** The app window that lies above this player window, or null. */
  #cover: BrowserWindow | null = null;
  /** The player window that lies beneath this app window, or null. */
  #player: BrowserWindow | null = null;
  #parent: BrowserWindow | null = null;
  #isVisible: boolean;
  #isDestroyed = false;
  #title: string;
  #minimumSize: MinimumSize;

  constructor(options: BrowserWindowConstructorOptions = {}) {
    super();
    const { size } = currentDisplay();
    const { width = 800, height = 600 } = options;
    const bounds = {
      x: options.x ?? Math.max(0, Math.round((size.width - width) / 2)),
      y: options.y ?? Math.max(0, Math.round((size.height - height) / 2)),
      width,
      height,
    };
    this.#title = options.title ?? app.name;
    this.#minimumSize = { width: options.minWidth ?? 1, height: options.minHeight ?? 1 };
    this.#isVisible = options.show ?? true;
    this.webContents = new WebContents(options.webPreferences);
    this.#frame = new AppFrame(bounds, (next, previous) => this.#frameChanged(next, previous));
    openWindows.add(this);
    if (options.webPreferences?.preload) {
      void this.#open(bounds);
    } else {
      this.#video = createVideoWindow(bounds);
    }
    for (const event of ['newListener', 'removeListener'])
      super.on(event, () => queueMicrotask(() => this.#updateCloseGuard()));
  }

  async #open(bounds: Rectangle) {
    try {
      const browser = await launchBrowser(path.join(app.getPath('userData'), 'chromium'), bounds);
      this.#browser = browser;
      if (this.#isDestroyed) return void browser.close();
      void browser.exited.then(() => this.#ended());
      browser.page.on('Page.javascriptDialogOpening', ({ type }) => {
        if (type === 'beforeunload') void this.#answerClose(browser);
      });
      this.webContents.once('did-finish-load', () => this.emit('ready-to-show'));
      this.webContents.on('close-request', () => this.close());
      await Promise.all([
        this.webContents.attach(browser),
        this.#frame.attach(browser.pid, () => this.#minimumSize),
      ]);
    } catch (error) {
      if (this.#isDestroyed) return;
      const hint = 'with QELVO_CHROMIUM_LOG=1 Chromium tells more';
      console.error(`[desktop] the web view could not start; ${hint}`, { message: String(error) });
      app.exit(1);
    }
  }

  // Page

  loadURL = async (url: string) => {
    // In Electron the player window shows a blank page. Here it has no page, so there is nothing to load.
    if (!this.#video) await this.webContents.loadURL(url);
  };
  loadFile = (file: string, options?: { hash?: string }) => this.webContents.loadFile(file, options);

  // State

  /** The frame that the user sees. For a player window, this is the frame of the app window above it. */
  get #shownFrame() {
    return this.#cover ? this.#cover.#frame : this.#frame;
  }

  /** The frame that this window may change. A player window has none: it follows the app window above it. */
  get #ownFrame() {
    return this.#video ? null : this.#frame;
  }

  isDestroyed = () => this.#isDestroyed;
  isVisible = () => this.#isVisible && !this.isMinimized();
  isFocused = () => !this.#isDestroyed && this.#shownFrame.state.focused;
  isMinimized = () => this.#shownFrame.state.minimized;
  isMaximized = () => this.#shownFrame.state.maximized;
  isFullScreen = () => this.#shownFrame.state.fullScreen;
  getBounds = () => ({ ...this.#shownFrame.state.bounds });
  getContentBounds = () => this.getBounds();
  getNormalBounds = () => ({ ...this.#shownFrame.normalBounds });
  getMinimumSize = () => [this.#minimumSize.width, this.#minimumSize.height];
  getTitle = () => this.#title;
  getParentWindow = () => this.#parent;
  getChildWindows = () => BrowserWindow.getAllWindows().filter((window) => window.#parent === this);

  getNativeWindowHandle() {
    const handle = Buffer.alloc(8);
    handle.writeBigUInt64LE(BigInt(this.#video?.id ?? this.#frame.frame?.id ?? 0));
    return handle;
  }

  // Control

  setBounds(bounds: Partial<Rectangle>, _animate?: boolean) {
    this.#ownFrame?.ask({ bounds: { ...this.getNormalBounds(), ...bounds } });
  }

  setContentBounds(bounds: Rectangle, _animate?: boolean) {
    this.setBounds(bounds);
  }

  /** The window manager learns the new minimum size only when the window next changes. */
  setMinimumSize(width: number, height: number) {
    this.#minimumSize = { width, height };
  }

  /** Does nothing: a player window follows the app window, which can always be resized. */
  setResizable(_enabled: boolean) {}

  minimize() {
    this.#ownFrame?.ask({ minimized: true });
  }

  restore() {
    if (this.isMinimized()) this.#ownFrame?.ask({ minimized: false });
  }

  maximize() {
    this.#ownFrame?.ask({ maximized: true });
  }

  unmaximize() {
    this.#ownFrame?.ask({ maximized: false });
  }

  setFullScreen(enabled: boolean) {
    this.#ownFrame?.ask({ fullScreen: enabled });
  }

  show() {
    this.#isVisible = true;
    if (this.#video) void this.#showVideo();
    else this.restore();
    this.emit('show');
  }

  hide() {
    this.#isVisible = false;
    if (this.#video) this.#video.hide();
    else this.minimize();
    this.emit('hide');
  }

  focus() {
    this.#shownFrame.frame?.focus();
  }

  setTitle(title: string) {
    this.#title = title;
    this.#frame.frame?.setTitle(title);
  }

  /** Does nothing: the app window's taskbar entry must stay, because it stands for the player window too. */
  setSkipTaskbar(_enabled: boolean) {}
  setMenuBarVisibility(_visible: boolean) {}

  // Player window and app window together

  setParentWindow(parent: BrowserWindow | null) {
    this.#parent = parent;
    if (parent) {
      parent.#cover = this;
      this.#player = parent;
      if (parent.isVisible()) void parent.#showVideo();
    }
  }

  async #showVideo() {
    const cover = this.#cover;
    if (!this.#video || !cover) return;
    this.#placeVideo();
    // Only the compositor that `startKeying` starts can show the video through the page. Without it, the user
    // hears the video but doesn't see it.
    const isKeying = await startKeying();
    if (this.#isDestroyed) return;
    if (isKeying) await cover.webContents.setBackground(keyColor);
    else console.warn('[desktop] another compositor runs, so the video stays behind the window');
  }

  #placeVideo() {
    const { frame } = this.#shownFrame;
    if (!this.#video || !frame || !this.#isVisible) return;
    if (frame.state.minimized) this.#video.hide();
    else this.#video.place(frame.state.bounds, frame.outerId);
  }

  #endVideo() {
    this.#video?.destroy();
    stopKeying();
    const cover = this.#cover;
    this.#cover = null;
    if (!cover || cover.isDestroyed()) return;
    cover.#player = null;
    if (cover.#parent === this) cover.#parent = null;
    void cover.webContents.setBackground(null);
  }

  #frameChanged(next: FrameState, previous: FrameState) {
    const player = this.#player;
    if (player) player.#placeVideo();
    const { bounds } = previous;
    if (next.bounds.x !== bounds.x || next.bounds.y !== bounds.y) this.emit('move');
    if (next.bounds.width !== bounds.width || next.bounds.height !== bounds.height) {
      this.emit('resize');
      player?.emit('resize');
    }
    if (next.minimized !== previous.minimized) this.emit(next.minimized ? 'minimize' : 'restore');
    if (next.maximized !== previous.maximized) this.emit(next.maximized ? 'maximize' : 'unmaximize');
    if (next.fullScreen !== previous.fullScreen) {
      this.emit(next.fullScreen ? 'enter-full-screen' : 'leave-full-screen');
    }
    if (next.focused !== previous.focused) this.emit(next.focused ? 'focus' : 'blur');
  }

  // Closing

  #updateCloseGuard() {
    this.webContents.setGuards({ close: this.listenerCount('close') > 0 });
  }

  /** Emits 'close', and returns false if a listener prevents it. */
  #mayClose() {
    const event = createEvent({});
    this.emit('close', event);
    return !event.defaultPrevented;
  }

  async #answerClose(browser: Browser) {
    await browser.page.send('Page.handleJavaScriptDialog', { accept: this.#mayClose() }).catch(() => {});
  }

  close() {
    if (!this.#isDestroyed && this.#mayClose()) this.destroy();
  }

  destroy() {
    if (this.#browser) void this.#browser.close();
    this.#ended();
  }

  #ended() {
    if (this.#isDestroyed) return;
    this.#isDestroyed = true;
    openWindows.delete(this);
    if (this.#video) this.#endVideo();
    this.webContents.markDestroyed();
    this.emit('closed');
    if (openWindows.size === 0) app.handleAllWindowsClosed();
  }
}
