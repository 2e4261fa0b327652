/** Returns true if `focus()` would move the focus to this element now. */
export const canTakeFocus = (element: Element): boolean =>
  element.isConnected &&
  !element.matches(':disabled') &&
  element.closest('[inert]') === null &&
  element.checkVisibility({ visibilityProperty: true });

/** Returns the elements in `container` that match `selector` and can take the focus now. */
export const listFocusable = (container: ParentNode | null, selector: string): HTMLElement[] =>
  [...(container?.querySelectorAll<HTMLElement>(selector) ?? [])].filter(canTakeFocus);
