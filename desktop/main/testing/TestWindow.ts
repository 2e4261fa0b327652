import { EventEmitter } from 'node:events';
import type { BrowserWindowConstructorOptions, Rectangle } from 'electron';

type Mode = 'normal' | 'maximized' | 'fullscreen';

const titleBarHeight = 30;
const wholeDisplay = { x: 0, y: 0, width: 1920, height: 1080 };

function isPrevented(emit: (event: object) => void) {
  let prevented = false;
  emit({
    preventDefault: () => {
      prevented = true;
    },
  });
  return prevented;
}

/**
 * Stands in for a `BrowserWindow`, with only what the player's windows use. On each system (`process.platform`)
 * it behaves as Electron's does, also where that is a surprise.
 */
export class TestWindow extends EventEmitter {
  static latest: TestWindow;
  /** The window above all others, or null if it belongs to another program. */
  static inFront: TestWindow | null = null;
  static focused: TestWindow | null = null;
  mode: Mode = 'normal';
  parent: TestWindow | null = null;
  isGone = false;
  minimized = false;
  isHidden = false;
  title = 'Qelvo';
  minimumSize: number[];
  normalBounds: Rectangle;
  readonly webContents = Object.assign(new EventEmitter(), {
    setWindowOpenHandler: () => undefined,
    isDestroyed: () => this.isGone,
  });
  private readonly platform = process.platform;
  /** The height of the title bar, which on Linux isn't a part of the window. */
  private readonly frameHeight: number;
  /** Where macOS puts the window after its simple fullscreen. */
  private originalBounds: Rectangle;
  private laidOutBounds: Rectangle;
  private isResizable: boolean;
  private wasShown = false;
  /** True while Electron believes that the window lies in the display's corner, which can happen on GNOME. */
  private isMisplaced = false;

  constructor({
    x = 0,
    y = 0,
    width = 1440,
    height = 900,
    minWidth = 0,
    minHeight = 0,
    frame = true,
    resizable = true,
  }: BrowserWindowConstructorOptions) {
    super();
    this.normalBounds = { x, y, width, height };
    this.originalBounds = this.normalBounds;
    this.laidOutBounds = this.normalBounds;
    this.frameHeight = frame && this.platform !== 'linux' ? titleBarHeight : 0;
    this.minimumSize = [minWidth, minHeight];
    this.isResizable = resizable;
    TestWindow.latest = this;
  }
  loadURL = async () => undefined;
  loadFile = async () => undefined;
  isDestroyed = () => this.isGone;
  /** The system hides a child window together with its parent. */
  isVisible = (): boolean => !this.isHidden && !this.minimized && (this.parent?.isVisible() ?? true);
  isFocused = () => TestWindow.focused === this;
  isMinimized = () => this.minimized;
  isMaximized = () => this.mode === 'maximized';
  isFullScreen = () => this.mode === 'fullscreen';
  maximize = () => this.enter('maximized', 'maximize');
  unmaximize = () => this.enter('normal', 'unmaximize');
  getTitle = () => this.title;
  setTitle = (title: string) => {
    this.title = title;
  };
  getParentWindow = () => this.parent;
  getNormalBounds = () => this.normalBounds;
  getBounds = () => {
    if (this.mode !== 'normal') return wholeDisplay;
    return this.isMisplaced ? { ...this.normalBounds, x: 0, y: 0 } : this.normalBounds;
  };
  getMinimumSize = () => this.minimumSize;
  setMinimumSize = (...size: number[]) => {
    this.minimumSize = size;
  };
  setResizable = (enabled: boolean) => {
    this.isResizable = enabled;
  };
  setParentWindow = (parent: TestWindow | null) => {
    this.parent = parent;
  };
  setSkipTaskbar = () => undefined;
  setWindowButtonVisibility = () => undefined;
  hide = () => {
    this.isHidden = true;
  };
  show = () => {
    // GNOME and KDE maximise a new window that is about as large as the display.
    const isLarge = this.getBounds().width > wholeDisplay.width * 0.9;
    if (this.platform === 'linux' && !this.wasShown && isLarge && this.isResizable) this.maximize();
    this.wasShown = true;
    this.isHidden = false;
    this.focus();
  };
  focus = () => {
    if (TestWindow.focused === this) return;
    TestWindow.focused = this;
    TestWindow.inFront = this;
    this.emit('focus');
  };
  destroy = () => {
    this.isGone = true;
    this.emit('closed');
  };

  minimize = () => {
    this.minimized = true;
    this.reportLater('minimize');
  };
  restore = () => {
    this.minimized = false;
    const isFromFullScreen = this.platform === 'win32' && this.isFullScreen();
    this.reportLater(isFromFullScreen ? 'enter-full-screen' : 'restore');
    this.focus();
  };

  /** On Linux, the content is laid out only after "resize" was reported. */
  getContentBounds = () => {
    const { x, y, width, height } = this.platform === 'linux' ? this.laidOutBounds : this.getBounds();
    const frame = this.mode === 'fullscreen' ? 0 : this.frameHeight;
    return { x, y: y + frame, width, height: height - frame };
  };
  setContentBounds = ({ y, height, ...others }: Rectangle) =>
    this.setBounds({ ...others, y: y - this.frameHeight, height: height + this.frameHeight });
  setBounds = (bounds: Rectangle) => {
    // A maximised or fullscreen window ignores new bounds.
    if (this.mode === 'normal') this.normalBounds = this.originalBounds = bounds;
    this.isMisplaced = false;
    this.reportLater('move');
  };

  setFullScreen = (enabled: boolean) => {
    const change = () =>
      this.enter(enabled ? 'fullscreen' : 'normal', enabled ? 'enter-full-screen' : 'leave-full-screen');
    if (this.platform === 'win32') return change();
    // macOS needs some time. On Linux, Xfce's window manager refuses fullscreen to a child window, and GNOME's
    // to a window that can't be resized.
    setTimeout(() => {
      if (this.platform === 'linux' && (this.parent || !this.isResizable)) return;
      change();
      this.isMisplaced = this.platform === 'linux' && !enabled;
    }, 100);
  };
  setSimpleFullScreen = (enabled: boolean) => {
    this.enter(enabled ? 'fullscreen' : 'normal');
    if (!enabled) this.normalBounds = this.originalBounds;
  };

  private enter(mode: Mode, event?: string) {
    if (this.mode === mode) return;
    this.mode = mode;
    this.reportLater('resize');
    if (event) this.reportLater(event);
  }

  /** A system reports each change late, even one that the program itself has made. */
  private reportLater(event: string) {
    setTimeout(() => {
      this.emit(event);
      this.laidOutBounds = this.getBounds();
    }, 20);
  }

  dragTo(bounds: Rectangle) {
    this.mode = 'normal';
    this.normalBounds = bounds;
    this.emit('move');
  }

  /** Clicks the close button and returns whether the window would close. */
  clickClose() {
    return !isPrevented((event) => this.emit('close', event));
  }
  press(key: string) {
    const input = { type: 'keyDown', key };
    const isKept = isPrevented((event) => this.webContents.emit('before-input-event', event, input));
    return isKept ? 'kept from the page' : 'left to the page';
  }
}
