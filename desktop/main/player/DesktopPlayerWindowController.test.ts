import type { BrowserWindow } from 'electron';
import { describe, expect, it, vi } from 'vitest';
import type { TestWindow } from '../testing/TestWindow';

vi.useFakeTimers();
const requestClose = vi.fn();
const mainBounds = { x: -1920, y: 10, width: 1100, height: 720 };
const settle = () => vi.advanceTimersByTime(1000);

/** Pretends to run on `platform`, and plays something. */
async function play(platform: NodeJS.Platform, mode: TestWindow['mode'] = 'normal') {
  vi.stubGlobal('process', { ...process, platform });
  vi.resetModules();
  const { TestWindow: Windows } = await import('../testing/TestWindow');
  vi.doMock('electron', () => ({
    BrowserWindow: Windows,
    nativeImage: { createFromDataURL: () => null },
    screen: {
      getAllDisplays: () => [-1920, 0].map((x) => ({ workArea: { x, y: 0, width: 1920, height: 1080 } })),
    },
  }));
  const { DesktopPlayerWindowController } = await import('./DesktopPlayerWindowController');
  const controller = new DesktopPlayerWindowController();
  const main = new Windows({ ...mainBounds, minWidth: 1024, minHeight: 700, frame: platform === 'linux' });
  main.mode = mode;
  const open = () => {
    controller.open(main as unknown as BrowserWindow, 'One', requestClose);
    const host = Windows.latest;
    expect(controller.activate()).toBe(true);
    settle();
    return host;
  };
  requestClose.mockClear();
  return { Windows, controller, main, host: open(), open };
}

describe.each(['linux', 'win32', 'darwin'] as const)('on %s', (platform) => {
  it.each(['normal', 'maximized', 'fullscreen'] as const)(
    'a %s main window lies over the video, and is as before in the end',
    async (mode) => {
      const { controller, main, host } = await play(platform, mode);
      expect(main.parent === host).toBe(true);
      expect(main.getBounds()).toEqual(host.getContentBounds());
      if (mode === 'normal') main.press('F11');
      settle();
      controller.end();
      settle();
      const { normalBounds, minimumSize, parent } = main;
      expect([main.mode, normalBounds, minimumSize, parent]).toEqual([mode, mainBounds, [1024, 700], null]);
      if (mode === 'normal') expect(main.getBounds()).toEqual(mainBounds);
      expect([main.clickClose(), main.isVisible(), host.isGone]).toEqual([true, true, true]);
    },
  );

  it('the title bar names what plays, and in the end the main window has its own title', async () => {
    const { controller, main, host } = await play(platform);
    const titled = platform === 'linux' ? main : host;
    expect(titled.title).toBe('One');
    controller.setTitle('');
    expect(titled.title).toBe('Qelvo Player');
    controller.end();
    expect(main.title).toBe('Qelvo');
  });

  it('only the interface gets keys, and Escape only outside of fullscreen', async () => {
    const { main, host } = await play(platform);
    host.focus();
    settle();
    expect(main.isFocused()).toBe(true);
    if (platform === 'darwin') return;
    const pressAndWait = (key: string) => {
      const result = main.press(key);
      settle();
      return [result, main.getBounds().width, host.getBounds().width];
    };
    expect(pressAndWait('Escape')).toEqual(['left to the page', 1100, 1100]);
    expect(pressAndWait('F11')).toEqual(['kept from the page', 1920, 1920]);
    expect(pressAndWait('Escape')).toEqual(['kept from the page', 1100, 1100]);
  });

  it('the two are minimised and return together, also from fullscreen', async () => {
    const { main, host } = await play(platform, 'fullscreen');
    const act = (action: () => void) => {
      action();
      settle();
      return [main.isVisible(), host.isVisible()];
    };
    expect(act(host.minimize)).toEqual([false, false]);
    expect(act(host.restore)).toEqual([true, true]);
    expect(main.isFocused()).toBe(true);
    expect(act(main.minimize)).toEqual([false, false]);
    expect(act(host.restore)).toEqual([true, true]);
  });

  it('windows of other programs can cover the player', async () => {
    const { Windows, main, host } = await play(platform);
    Windows.focused = null;
    Windows.inFront = null;
    for (const window of [main, host]) window.emit('blur');
    host.emit('move');
    settle();
    expect(Windows.inFront === null).toBe(true);
  });

  it('asks the interface once to close, whichever window the user closes', async () => {
    const { controller, main, host } = await play(platform);
    const findHost = () => controller.findReusableHost(main as unknown as BrowserWindow) as unknown;
    main.press('F11');
    expect(findHost() === host).toBe(true);
    expect([host.clickClose(), main.clickClose(), host.clickClose()]).toEqual([false, false, false]);
    expect(requestClose).toHaveBeenCalledOnce();
    expect(findHost()).toBeNull();
    settle();
    controller.prepareForAppQuit();
    expect([host.clickClose(), main.clickClose(), main.parent]).toEqual([true, true, null]);
  });

  it('what an earlier player left behind disturbs nothing', async () => {
    const { controller, main, host: first, open } = await play(platform);
    first.emit('resize');
    const second = open();
    for (const event of ['focus', 'move', 'minimize', 'restore', 'closed']) first.emit(event);
    settle();
    expect([main.parent === second, main.isVisible(), controller.hostWindow === (second as unknown)]).toEqual(
      [true, true, true],
    );
  });
});

it.each([
  ['linux', 'main'],
  ['win32', 'main'],
  ['win32', 'video'],
  ['darwin', 'video'],
] as const)('on %s the two stay together while the %s window is dragged', async (platform, name) => {
  const { main, host } = await play(platform);
  const dragged = name === 'video' ? host : main;
  for (let x = 0; x < 100; x += 10) {
    const bounds = { x, y: 50, width: 900 + x, height: 600 };
    dragged.dragTo(bounds);
    vi.advanceTimersByTime(25);
    expect(dragged.getBounds()).toEqual(bounds);
    expect(main.getBounds()).toEqual(host.getContentBounds());
  }
  // After the drag, the two windows must not keep moving each other.
  settle();
  expect(vi.getTimerCount()).toBe(0);
});

it('on Linux the video follows a main window that is maximised, restored, or partly off the screen', async () => {
  const { main, host } = await play('linux', 'maximized');
  const after = (action: () => void) => {
    action();
    settle();
    return host.getBounds();
  };
  expect(after(main.unmaximize)).toEqual(mainBounds);
  expect(after(main.maximize)).toMatchObject({ width: 1920, height: 1080 });
  expect(after(() => main.dragTo({ x: 10, y: 500, width: 1100, height: 720 }))).toMatchObject({
    height: 580,
  });
});

it("on Linux the video is minimised with the main window, also where it can't be minimised alone", async () => {
  const { main, host } = await play('linux');
  host.minimize = () => undefined;
  main.minimize();
  settle();
  expect(host.isVisible()).toBe(false);
  main.restore();
  settle();
  expect([main.parent === host, main.isVisible()]).toEqual([true, true]);
});

it("on macOS the player's fullscreen ends on the display to which the player was moved", async () => {
  const { main, host } = await play('darwin');
  const bounds = { x: 3000, y: 50, width: 1100, height: 720 };
  host.dragTo(bounds);
  settle();
  for (const _ of ['into fullscreen', 'and back']) {
    const input = { type: 'keyDown', key: 'f', meta: true, control: true };
    main.webContents.emit('before-input-event', { preventDefault: () => undefined }, input);
    settle();
    expect(main.getBounds()).toEqual(host.getContentBounds());
  }
  expect(host.getBounds()).toEqual(bounds);
});
