/** The controls in an element, in their order, that can take the focus now. */
export const listFocusable = (container: Element | null, selector: string) =>
  [...(container?.querySelectorAll<HTMLElement>(selector) ?? [])].filter(
    (control) => !control.matches(':disabled') && control.tabIndex >= 0 && control.checkVisibility(),
  );
