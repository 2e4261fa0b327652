import type { Direction } from '@qelvo/shell';

/** What lies open above the controls, such as a panel or a list: until it closes, it has the keys and the focus. */
export interface PlayerLayer {
  close(): void;
  /** Puts the focus back when it has strayed. */
  takeFocus(): void;
  moveFocus(direction: Direction): void;
  /** Presses what has the focus. */
  activate(): void;
}
