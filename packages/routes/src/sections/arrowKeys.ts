import { consumeModalKeyboardEvent, type Direction, resolveDirectionFromKeyboard } from '@qelvo/shell';
import type { KeyboardEvent } from 'react';

/** While an arrow key is held down, the focus moves at most once in this time. */
const defaultDirectionalBounceWindowMs = 140;

/** Makes the key handler that all cards of a screen share. A card's attributes say where each arrow leads. */
export function createArrowKeyHandler() {
  let lastMove: { readonly direction: Direction; readonly atMs: number } | null = null;

  return (event: KeyboardEvent<HTMLElement>) => {
    // `defaultPrevented` is already true for Alt with the left arrow key, which means Back.
    const direction = event.defaultPrevented ? null : resolveDirectionFromKeyboard(event);
    const target = direction && event.currentTarget.getAttribute(`data-sn-${direction}`);
    if (!direction || !target) return;
    consumeModalKeyboardEvent(event);

    const atMs = performance.now();
    if (lastMove?.direction === direction && atMs - lastMove.atMs <= defaultDirectionalBounceWindowMs) return;
    lastMove = { direction, atMs };
    document.querySelector<HTMLElement>(target)?.focus();
  };
}
