import { expect, it } from 'vitest';
import { AppFrame } from './appFrame';
import type { Frame } from './frame';

it('has the size of the screen while it is maximised, whatever it returns to later', () => {
  const screen = { x: 0, y: 0, width: 1024, height: 700 };
  const normal = { x: 100, y: 50, width: 1440, height: 900 };
  const frame = new AppFrame(normal);
  const state = { bounds: screen, minimized: false, maximized: true, fullScreen: false, focused: true };
  frame.frame = { state, setMaximized() {}, setBounds() {} } as unknown as Frame;

  frame.ask({ maximized: false });
  frame.ask({ bounds: normal });
  expect(frame.state.bounds).toEqual(normal);
  frame.ask({ maximized: true });
  expect(frame.state.bounds).toEqual(screen);
  expect(frame.normalBounds).toEqual(normal);
});
