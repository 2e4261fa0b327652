import type { BrowserWindow } from 'electron';
import { beforeEach, expect, it, vi } from 'vitest';
import { TestWindow } from '../testing/TestWindow';
import { DesktopPlayerWindowController } from './DesktopPlayerWindowController';

vi.mock('electron', async () => ({ BrowserWindow: (await import('../testing/TestWindow')).TestWindow }));
vi.useFakeTimers();
// These tests pretend to run on Linux, where the main window and the video's window both have a frame.
vi.hoisted(() => vi.stubGlobal('process', { ...process, platform: 'linux' }));

const requestClose = vi.fn();
let controller: DesktopPlayerWindowController;
let main: TestWindow;

beforeEach(() => {
  controller = new DesktopPlayerWindowController();
  main = new TestWindow({ x: -1920, y: 10, width: 900, height: 600 });
  requestClose.mockClear();
});

function open() {
  controller.open(main as unknown as BrowserWindow, 'One', requestClose);
  const host = TestWindow.latest;
  expect(controller.activate()).toBe(true);
  return host;
}

it('lays the main window over the video, on the display where it was', () => {
  const host = open();
  expect(host.normalBounds).toEqual({ x: -1920, y: 10, width: 1024, height: 700 });
  expect(main.parent).toBe(host);
  expect(main.getContentBounds()).toEqual(host.getContentBounds());
  expect(main.minimumSize).toEqual([800, 500]);
});

it.each(['video', 'main'])(
  'keeps the two together while the %s window is dragged, and never pulls it back',
  (name) => {
    main.mode = 'maximized';
    const host = open();
    const dragged = name === 'video' ? host : main;
    vi.advanceTimersByTime(1000);
    for (let x = 0; x < 100; x += 10) {
      const bounds = { x, y: 50, width: 900 + x, height: 600 };
      dragged.dragTo(bounds);
      vi.advanceTimersByTime(15);
      expect([host.getBounds(), main.getBounds()]).toEqual([bounds, bounds]);
    }
    // After the drag, the two windows must not keep moving each other.
    vi.advanceTimersByTime(1000);
    expect(vi.getTimerCount()).toBe(0);
  },
);

it('lets the video follow when the main window is maximised or minimised by its own frame', () => {
  const host = open();
  const before = host.getBounds();
  const after = (action: () => void) => {
    vi.advanceTimersByTime(1000);
    action();
    vi.advanceTimersByTime(1000);
    return { ...host.getBounds(), minimized: [host.minimized, main.minimized] };
  };
  expect(after(main.maximize)).toMatchObject({ width: 1920, height: 1080 });
  expect(after(main.unmaximize)).toMatchObject(before);
  expect(after(main.minimize).minimized).toEqual([true, true]);
  expect(after(host.restore).minimized).toEqual([false, false]);
});

it.each(['normal', 'maximized', 'fullscreen'] as const)('puts a %s main window back as it was', (mode) => {
  const bounds = main.normalBounds;
  main.mode = mode;
  const host = open();
  expect(main.getContentBounds()).toEqual(host.getContentBounds());
  expect(host.mode).toBe(mode);
  controller.end();
  expect(main).toMatchObject({
    mode,
    normalBounds: bounds,
    parent: null,
    isAbove: false,
    minimumSize: [1024, 700],
  });
  expect(main.clickClose()).toBe(true);
  expect(host.isGone).toBe(true);
});

it('asks the interface once to close, whichever window the user closes', () => {
  const host = open();
  expect([host.clickClose(), main.clickClose(), host.clickClose()]).toEqual([false, false, false]);
  expect(requestClose).toHaveBeenCalledOnce();
  controller.prepareForAppQuit();
  expect([host.clickClose(), main.clickClose()]).toEqual([true, true]);
});

it('takes Escape for itself only in fullscreen', () => {
  const host = open();
  expect(main.press('Escape')).toBe('left to the page');
  expect(main.press('F11')).toBe('kept from the page');
  expect(host.mode).toBe('fullscreen');
  expect(main.press('Escape')).toBe('kept from the page');
  expect(host.mode).toBe('normal');
});

it('is not disturbed by what an earlier player left behind', () => {
  const first = open();
  first.emit('blur');
  const second = open();
  second.emit('focus');
  expect(main.isAbove).toBe(true);
  vi.advanceTimersByTime(100);
  first.emit('resize');
  first.emit('closed');
  expect(main).toMatchObject({ isAbove: true, parent: second, normalBounds: second.normalBounds });
  expect(controller.hostWindow).toBe(second);
});
