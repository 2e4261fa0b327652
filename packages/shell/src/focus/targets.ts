import { type AppRouteType, shellClass } from '../contracts';
import { isAppRoute } from '../routing/routeHash';

const findAround = (target: EventTarget | null, selector: string) =>
  target instanceof HTMLElement ? target.closest<HTMLElement>(selector) : null;

export const isSidebarFocusTarget = (target: EventTarget | null) =>
  findAround(target, '.desktop-sidebar') !== null;

export const isContentFocusTarget = (target: EventTarget | null) =>
  findAround(target, `.${shellClass.content}`) !== null;

/** The route that a focused sidebar button opens, or null when the button opens no route. */
export function resolveSidebarRouteFromFocusableElement(target: EventTarget | null): AppRouteType | null {
  const route = findAround(target, '.desktop-sidebar [data-sidebar-id]')?.dataset.sidebarId;
  return isAppRoute(route) ? route : null;
}

/**
 * Focuses the first element that takes the focus, in the order of the selectors. Returns false if none does.
 */
const focusFirst = (selectors: readonly string[], options?: FocusOptions) =>
  selectors.some((selector) => {
    const element = document.querySelector<HTMLElement>(`.${shellClass.content} ${selector}`);
    element?.focus(options);
    return element !== null && document.activeElement === element;
  });

export const focusBrowseContentDomTarget = () =>
  focusFirst([
    '.app-shell__live-row--selected',
    '.app-shell__browse-item--selected',
    '.app-shell__live-row',
    '.app-shell__browse-item',
    '[data-sn-focusable="true"]',
  ]);

/**
 * Focuses the guide's cell that had the focus last, which is the only one with `tabindex="0"`. The browser
 * must not scroll to it, because the guide scrolls by itself.
 */
export const focusLiveEpgDomTarget = () =>
  focusFirst(['.tv-guide__grid [tabindex="0"]'], { preventScroll: true });
