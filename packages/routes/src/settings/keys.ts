import { logDriveSyncFocus } from '@qelvo/backup';
import { consumeModalKeyboardEvent, listFocusable, resolveDirectionFromKeyboard } from '@qelvo/shell';
import type { KeyboardEvent } from 'react';

/**
 * Returns an arrow key's direction, or null for any other key. Also null with Alt, Ctrl or Meta, because the
 * app's shortcuts use these.
 */
export const readArrow = (event: KeyboardEvent) =>
  event.altKey || event.ctrlKey || event.metaKey ? null : resolveDirectionFromKeyboard(event);

/** Consumes the key and moves the focus by `step` among the matching controls, but not past either end. */
export function stepFocus(event: KeyboardEvent, selector: string, step: 1 | -1) {
  consumeModalKeyboardEvent(event);
  const controls = listFocusable(event.currentTarget, selector);
  controls[controls.indexOf(event.target as HTMLElement) + step]?.focus();
}

/** Doesn't log keys that type a character, because they may be digits of the PIN. */
export function logKey(event: string, { key }: KeyboardEvent, place: string) {
  if (key.length > 1) logDriveSyncFocus(event, { key, place });
}
