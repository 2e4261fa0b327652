/** The class of what shows and hides with the controls. Nothing may follow it in the attribute. */
export const fadingClass = (name: string, isVisible: boolean) =>
  isVisible ? name : `${name} ${name}--hidden`;
