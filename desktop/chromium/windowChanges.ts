import type { Damage, Shape, XEvent } from 'x11';
import { ask, currentDisplay } from './display';

/**
 * Without a graphics card, the compositor picom (version 10 or newer) redraws a window only when the window's
 * shape changes. So this function reports a new shape whenever the content changes, until `end` resolves.
 */
export async function passOnWindowChanges(end: Promise<unknown>) {
  const { client, root } = currentDisplay();
  const [damage, shape, { children }] = await Promise.all([
    ask<Damage>((done) => client.require('damage', done)),
    ask<Shape>((done) => client.require('shape', done)),
    ask<{ children: number[] }>((done) => client.QueryTree(root, done)),
  ]);
  const watches = children.map((window) => {
    const id = client.AllocID();
    damage.Create(id, window, damage.ReportLevel.NonEmpty);
    return id;
  });
  const passOn = (event: XEvent) => {
    if (event.damage === undefined || event.drawable === undefined) return;
    damage.Subtract(event.damage, 0, 0);
    shape.Offset(shape.Kind.Bounding, event.drawable, 0, 0);
  };
  client.on('event', passOn);
  await end;
  client.off('event', passOn);
  watches.forEach(damage.Destroy);
}
