import { resolveDirectionFromKeyboard } from '../keys/keyMeanings';
import { canTakeFocus } from './focusable';
import { type Direction, findNearestBox } from './geometry';

/** A part of the page. The arrow keys move the focus among its elements. */
export interface SpatialSection {
  readonly id: string;
  readonly selector: string;
  /** Selects the element to focus when the section is entered. "last-focused" uses it only the first time. */
  readonly defaultElement?: string;
  readonly enterTo?: 'last-focused' | 'default-element';
  /** Only elements that match this selector are remembered as the last focused one. */
  readonly remembers?: string;
  /** True if arrow keys never move the focus out of this section. */
  readonly selfOnly?: boolean;
  readonly straightOnly?: boolean;
  /** True if an arrow key in the opposite direction returns to the element that the focus came from. */
  readonly rememberSource?: boolean;
  /** The id of the section to which an arrow key leads from this section's edge, or "stay" for none. */
  readonly leaveFor?: Readonly<Partial<Record<Direction, string>>>;
  readonly disabled?: boolean;
}

export interface SpatialNavigation {
  start(): () => void;
  setDisabled(sectionId: string, disabled: boolean): void;
  enter(sectionId: string): boolean;
  /** Focuses the first element that matches the selector and can take the focus. */
  focus(selector: string): boolean;
  move(direction: Direction): boolean;
  /**
   * Lets the content area handle the arrow keys itself. In the header and the sidebar, they still move the
   * focus.
   */
  pause(): void;
  resume(): void;
}

const isNavigable = (element: Element): element is HTMLElement => {
  if (!(element instanceof HTMLElement) || !element.isConnected || element.hasAttribute('disabled'))
    return false;
  // Skips elements that the browser hasn't laid out because of `content-visibility`. Reading their size would
  // force the browser to lay them out, which is slow in a long list.
  if (!element.checkVisibility({ contentVisibilityAuto: true })) return false;
  const { width, height } = element.getBoundingClientRect();
  return width > 0 && height > 0 && canTakeFocus(element);
};

/** Returns true if a field needs this arrow key itself, to move its caret or to change its value. */
function needsArrowKey(element: Element, direction: Direction) {
  const isSideways = direction === 'left' || direction === 'right';
  if (element instanceof HTMLSelectElement) return !isSideways;
  if (element instanceof HTMLTextAreaElement) return element.value !== '';
  if (!(element instanceof HTMLInputElement)) return false;
  if (element.type === 'range') return isSideways;
  if (element.type === 'number') return true;
  return (
    isSideways && element.value !== '' && !['button', 'checkbox', 'radio', 'submit'].includes(element.type)
  );
}

export function createSpatialNavigation(options: {
  /** An element belongs to the first section that selects it. */
  readonly sections: readonly SpatialSection[];
  readonly defaultSection: string;
  /** Returns the part of the page that may take the focus now: the open dialog, or else all of it. */
  getScope(): Document | Element;
  /**
   * The selector of the scrollable content area, without the header and the sidebar. From those two, arrow
   * keys can't reach content that is scrolled out of view.
   */
  readonly page: string;
}): SpatialNavigation {
  const sections = new Map(options.sections.map((section) => [section.id, section]));
  // Weak references, because a normal one would keep a closed list in memory.
  const lastFocused = new Map<string, WeakRef<Element>>();
  let lastUsed: WeakRef<Element> | null = null;
  let lastMove: { from: WeakRef<Element>; to: WeakRef<Element>; back: Direction } | null = null;
  let isPaused = false;

  const findOwner = (element: Element) =>
    [...sections.values()].find((section) => !section.disabled && element.matches(section.selector));

  const listNavigable = (selector: string) =>
    [...options.getScope().querySelectorAll(selector)].filter(isNavigable);

  function focusElement(element: HTMLElement | undefined) {
    if (!element) return false;
    if (element.tabIndex < 0 && !element.hasAttribute('tabindex')) element.tabIndex = -1;
    element.focus();
    return document.activeElement === element;
  }

  const focus = (selector: string) => focusElement(listNavigable(selector)[0]);

  function enter(sectionId: string) {
    const section = sections.get(sectionId);
    if (!section || section.disabled) return false;
    const candidates = listNavigable(section.selector);
    const last = candidates.find((element) => element === lastFocused.get(sectionId)?.deref());
    const standard = candidates.find(
      (element) => section.defaultElement && element.matches(section.defaultElement),
    );
    const [first, second] = section.enterTo === 'last-focused' ? [last, standard] : [standard, last];
    return focusElement(first ?? second ?? candidates[0]);
  }

  const enterAny = () =>
    enter(options.defaultSection) || [...sections.keys()].some((sectionId) => enter(sectionId));

  /**
   * `target` is the value of an attribute such as `data-sn-left`. It is a selector, or a section's id after
   * an "@", or empty if the focus must stay.
   */
  function followOwnTarget(target: string) {
    if (target === '') return false;
    return target.startsWith('@') ? enter(target.slice(1)) : focus(target);
  }

  function isInSight(element: Element, from: Element) {
    const area = element.closest(options.page);
    if (!area || area.contains(from)) return true;
    const [{ top, bottom }, shown] = [element.getBoundingClientRect(), area.getBoundingClientRect()];
    return bottom > shown.top && top < shown.bottom;
  }

  function findNearest(
    from: HTMLElement,
    elements: readonly HTMLElement[],
    way: Direction,
    straight = false,
  ) {
    const boxes = elements.map((element) => element.getBoundingClientRect());
    return elements[findNearestBox(from.getBoundingClientRect(), boxes, way, straight)];
  }

  function moveFrom(from: HTMLElement, section: SpatialSection, direction: Direction) {
    if (section.rememberSource && lastMove?.to.deref() === from && lastMove.back === direction) {
      const source = lastMove.from.deref();
      if (source && isNavigable(source)) return focusElement(source);
    }
    const isReachable = (element: Element) => !from.contains(element) && isInSight(element, from);
    const own = listNavigable(section.selector).filter((it) => isReachable(it) && findOwner(it) === section);
    const next = findNearest(from, own, direction, section.straightOnly);
    if (next) {
      const back = ({ left: 'right', right: 'left', up: 'down', down: 'up' } as const)[direction];
      lastMove = { from: new WeakRef(from), to: new WeakRef(next), back };
      return focusElement(next);
    }
    if (section.selfOnly) return false;
    const beyond = section.leaveFor?.[direction];
    if (beyond) return beyond !== 'stay' && enter(beyond);
    const others = [...sections.values()].filter((other) => other !== section && !other.disabled);
    const elements = others.flatMap(({ selector }) => listNavigable(selector)).filter(isReachable);
    const nearest = findNearest(from, elements, direction, true);
    const owner = nearest && findOwner(nearest);
    return owner?.enterTo ? enter(owner.id) : focusElement(nearest);
  }

  function move(direction: Direction) {
    const focused = document.activeElement;
    const isAnythingFocused = focused instanceof HTMLElement && focused !== document.body;
    const from = isAnythingFocused ? focused : lastUsed?.deref();
    if (!from || !isNavigable(from) || !options.getScope().contains(from)) return enterAny();
    const own = from.getAttribute(`data-sn-${direction}`);
    if (own !== null) return followOwnTarget(own);
    const section = findOwner(from);
    if (section && moveFrom(from, section, direction)) return true;
    return !isAnythingFocused && focusElement(from);
  }

  function handleKeyDown(event: KeyboardEvent) {
    const direction = resolveDirectionFromKeyboard(event);
    if (!direction || event.defaultPrevented) return;
    if (event.altKey || event.ctrlKey || event.metaKey || event.shiftKey) return;
    const focused = document.activeElement ?? document.body;
    if (isPaused && (focused === document.body || focused.closest(options.page))) return;
    if (needsArrowKey(focused, direction) || !move(direction)) return;
    event.preventDefault();
    event.stopPropagation();
  }

  function rememberFocus({ target }: FocusEvent) {
    if (!(target instanceof Element)) return;
    const owner = findOwner(target);
    if (owner) lastUsed = new WeakRef(target);
    if (owner && target.matches(owner.remembers ?? '*')) lastFocused.set(owner.id, new WeakRef(target));
  }

  return {
    start() {
      window.addEventListener('keydown', handleKeyDown);
      window.addEventListener('focusin', rememberFocus);
      return () => {
        window.removeEventListener('keydown', handleKeyDown);
        window.removeEventListener('focusin', rememberFocus);
        lastFocused.clear();
        lastUsed = null;
        lastMove = null;
      };
    },
    setDisabled(sectionId, disabled) {
      const section = sections.get(sectionId);
      if (section) sections.set(sectionId, { ...section, disabled });
    },
    enter,
    focus,
    move,
    pause() {
      isPaused = true;
    },
    resume() {
      isPaused = false;
    },
  };
}
