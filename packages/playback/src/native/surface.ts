import type { SurfaceBounds } from '@qelvo/bridge';

/** Returns the area that the video covers, or null while `surface` has no size. */
export function readSurfaceBounds(surface: Element): SurfaceBounds | null {
  const { left, top, width, height } = surface.getBoundingClientRect();
  if (width < 1 || height < 1) return null;
  return { x: left, y: top, width, height, scaleFactor: window.devicePixelRatio || 1 };
}

/**
 * Calls `report` with the area of the video after each change of its size and after `update`, but at most once
 * per frame.
 */
export function followSurface(surface: Element, report: (bounds: SurfaceBounds) => void) {
  let frame = 0;
  function update() {
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(() => {
      const bounds = readSurfaceBounds(surface);
      if (bounds) report(bounds);
    });
  }
  const observer = new ResizeObserver(update);
  observer.observe(surface);
  window.addEventListener('resize', update);
  return {
    update,
    stop() {
      cancelAnimationFrame(frame);
      observer.disconnect();
      window.removeEventListener('resize', update);
    },
  };
}
