import { EventEmitter } from 'node:events';
import type { Rectangle } from 'electron';

type Mode = 'normal' | 'maximized' | 'fullscreen';

const titleBarHeight = 30;

const addTitleBar = (bounds: Rectangle, height: number) => ({
  ...bounds,
  y: bounds.y - height,
  height: bounds.height + height,
});

function isPrevented(emit: (event: object) => void) {
  let prevented = false;
  emit({
    preventDefault: () => {
      prevented = true;
    },
  });
  return prevented;
}

/** Stands in for a `BrowserWindow`, with only what `DesktopPlayerWindowController` uses. */
export class TestWindow extends EventEmitter {
  static latest: TestWindow;
  mode: Mode = 'normal';
  parent: TestWindow | null = null;
  isAbove = false;
  isGone = false;
  minimized = false;
  minimumSize = [1024, 700];
  normalBounds: Rectangle;
  readonly webContents = Object.assign(new EventEmitter(), {
    setWindowOpenHandler: () => undefined,
    isDestroyed: () => this.isGone,
  });

  constructor({ x = 0, y = 0, width = 1440, height = 900 }: Partial<Rectangle>) {
    super();
    this.normalBounds = { x, y, width, height };
    TestWindow.latest = this;
  }
  loadURL = async () => undefined;
  isDestroyed = () => this.isGone;
  isVisible = () => true;
  isFocused = () => false;
  isMinimized = () => this.minimized;
  minimize = () => this.setMinimized(true);
  restore = () => this.setMinimized(false);
  isMaximized = () => this.mode === 'maximized';
  isFullScreen = () => this.mode === 'fullscreen';
  maximize = () => this.enter('maximized');
  unmaximize = () => this.enter('normal');
  setFullScreen = (enabled: boolean) => this.enter(enabled ? 'fullscreen' : 'normal');
  getNormalBounds = () => this.normalBounds;
  getBounds = () => (this.mode === 'normal' ? this.normalBounds : { x: 0, y: 0, width: 1920, height: 1080 });
  getContentBounds = () => addTitleBar(this.getBounds(), this.mode === 'fullscreen' ? 0 : -titleBarHeight);
  setContentBounds = (bounds: Rectangle) => this.setBounds(addTitleBar(bounds, titleBarHeight));
  getMinimumSize = () => this.minimumSize;
  setMinimumSize = (...size: number[]) => {
    this.minimumSize = size;
  };
  setBounds = (bounds: Rectangle) => {
    if (this.mode === 'normal') this.normalBounds = bounds;
    this.reportLater('move');
  };
  setParentWindow = (parent: TestWindow | null) => {
    this.parent = parent;
  };
  setAlwaysOnTop = (isAbove: boolean) => {
    this.isAbove = isAbove;
  };
  setSkipTaskbar = () => undefined;
  show = () => undefined;
  hide = () => undefined;
  focus = () => undefined;
  moveTop = () => undefined;
  destroy = () => {
    this.isGone = true;
    this.emit('closed');
  };

  private enter(mode: Mode) {
    this.mode = mode;
    this.reportLater('resize');
  }

  private setMinimized(minimized: boolean) {
    this.minimized = minimized;
    this.reportLater(minimized ? 'minimize' : 'restore');
  }

  /** A window manager reports each change late, even one that the program itself has made. */
  private reportLater(event: string) {
    setTimeout(() => this.emit(event), 20);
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
