/** Returns true if `focus()` would move the focus to this element now. */
export const canTakeFocus = (element: Element): boolean =>
  element.isConnected &&
  !element.matches(':disabled') &&
  element.closest('[inert]') === null &&
  element.checkVisibility({ visibilityProperty: true });

/**
 * Returns true when no control has the focus, or one that can no longer be used. The browser takes the focus
 * from such a control only when it draws the window again.
 */
export function isFocusLost(): boolean {
  const focused = document.activeElement;
  return !focused || focused === document.body || !canTakeFocus(focused);
}

/** Returns the elements in `container` that match `selector` and can take the focus now. */
export const listFocusable = (container: ParentNode | null, selector: string): HTMLElement[] =>
  [...(container?.querySelectorAll<HTMLElement>(selector) ?? [])].filter(canTakeFocus);
