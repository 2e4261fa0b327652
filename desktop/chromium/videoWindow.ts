import type { Rectangle } from 'electron';
import { currentDisplay } from './display';
import { unkeyedMark } from './keying';

const below = 1;

/** A black window for the video, kept right beneath the interface's window. */
export interface VideoWindow {
  /** The id of the X11 window in which the native player shows the video. */
  readonly id: number;
  place(bounds: Rectangle, frameId: number): void;
  hide(): void;
  destroy(): void;
}

export function createVideoWindow({ x, y, width, height }: Rectangle): VideoWindow {
  const { client, root } = currentDisplay();
  const outer = client.AllocID();
  const id = client.AllocID();
  // With `overrideRedirect`, the window manager neither moves the window nor adds a frame. The app's
  // compositor makes magenta pixels transparent, but not in a window whose top row has the colour
  // `unkeyedMark`. So this window has one row more than the video.
  client.CreateWindow(outer, root, x, y - 1, width, height + 1, 0, 0, 0, 0, {
    backgroundPixel: unkeyedMark,
    overrideRedirect: true,
  });
  client.CreateWindow(id, outer, 0, 1, width, height, 0, 0, 0, 0, { backgroundPixel: 0 });
  client.MapWindow(id);
  return {
    id,
    place(bounds, frameId) {
      client.ConfigureWindow(outer, {
        x: bounds.x,
        y: bounds.y - 1,
        width: bounds.width,
        height: bounds.height + 1,
        sibling: frameId,
        stackMode: below,
      });
      client.ConfigureWindow(id, { width: bounds.width, height: bounds.height });
      client.MapWindow(outer);
    },
    hide: () => client.UnmapWindow(outer),
    destroy: () => client.DestroyWindow(outer),
  };
}
