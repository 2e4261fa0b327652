import { type RefObject, useLayoutEffect, useState } from 'react';

const SEARCH_PREVIEW_DEFAULT_LIMIT = 4;
const SEARCH_PREVIEW_WIDE_LIMIT = 5;
const SEARCH_PREVIEW_WIDE_BREAKPOINT = 1600;
const DESKTOP_SEARCH_PREVIEW_MIN_COLUMN_WIDTH = 140;
const DESKTOP_SEARCH_PREVIEW_COLUMN_GAP = 10;
const DESKTOP_SEARCH_PREVIEW_HORIZONTAL_INSET = 24;

export const resolveSearchPreviewLimit = (windowWidth: number) =>
  windowWidth >= SEARCH_PREVIEW_WIDE_BREAKPOINT ? SEARCH_PREVIEW_WIDE_LIMIT : SEARCH_PREVIEW_DEFAULT_LIMIT;

/** Returns how many cards fit into the width beside the "Show More" tile. */
export function resolveDesktopSearchPreviewLimit(width: number) {
  const gap = DESKTOP_SEARCH_PREVIEW_COLUMN_GAP;
  const usable = Math.max(0, width - DESKTOP_SEARCH_PREVIEW_HORIZONTAL_INSET);
  const columns = Math.floor((usable + gap) / (DESKTOP_SEARCH_PREVIEW_MIN_COLUMN_WIDTH + gap));
  return Math.max(1, columns - 1);
}

type ContainerRef = RefObject<HTMLElement | null>;

const measure = (containerRef?: ContainerRef) =>
  containerRef
    ? resolveDesktopSearchPreviewLimit(containerRef.current?.clientWidth || window.innerWidth)
    : resolveSearchPreviewLimit(window.innerWidth);

/**
 * Returns how many cards a section shows while it isn't expanded. This depends on the container's width, or
 * on the window's width without a container.
 */
export function useSearchPreviewLimit(containerRef?: ContainerRef): number {
  const [limit, setLimit] = useState(() => measure(containerRef));
  useLayoutEffect(() => {
    const update = () => setLimit(measure(containerRef));
    const observer = new ResizeObserver(update);
    if (containerRef?.current) observer.observe(containerRef.current);
    window.addEventListener('resize', update);
    update();
    return () => {
      observer.disconnect();
      window.removeEventListener('resize', update);
    };
  }, [containerRef]);
  return limit;
}
