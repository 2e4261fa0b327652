import type { BrowserWindow } from 'electron';
import { beforeEach, expect, it, vi } from 'vitest';
import { TestWindow } from '../testing/TestWindow';
import { DesktopPlayerWindowController } from './DesktopPlayerWindowController';

vi.mock('electron', async () => ({ BrowserWindow: (await import('../testing/TestWindow')).TestWindow }));
vi.useFakeTimers();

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
  expect(main).toMatchObject({ parent: host, normalBounds: host.getContentBounds() });
  host.normalBounds = { x: 50, y: 50, width: 1100, height: 800 };
  host.emit('resize');
  expect(main.normalBounds).toEqual(host.getContentBounds());
});

it.each(['normal', 'maximized', 'fullscreen'] as const)('puts a %s main window back as it was', (mode) => {
  const bounds = main.normalBounds;
  main.mode = mode;
  const host = open();
  expect(main.mode).toBe('normal');
  expect(host.mode).toBe(mode);
  controller.end();
  expect(main).toMatchObject({ mode, normalBounds: bounds, parent: null, isAbove: false });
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
  expect(main).toMatchObject({ isAbove: true, parent: second, normalBounds: second.getContentBounds() });
  expect(controller.hostWindow).toBe(second);
});
