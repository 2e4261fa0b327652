/**
 * Returns the class of an element that fades with the controls. It must be the last class, because the styles
 * look for `--hidden` at the end of the attribute.
 */
export const fadingClass = (name: string, isVisible: boolean) =>
  isVisible ? name : `${name} ${name}--hidden`;
