import {
  consumeModalKeyboardEvent,
  hasActionModalOverlayOpen,
  isActivationEvent,
  isSidebarFocusTarget,
  listFocusable,
} from '@qelvo/shell';
import { type KeyboardEvent, useEffect, useRef } from 'react';

const steps: Readonly<Record<string, number>> = { ArrowUp: -1, ArrowDown: 1 };

/** Moves the focus among the cards and rows of the Providers screen. */
export function useMainFocus() {
  const rootRef = useRef<HTMLDivElement>(null);
  const listControls = () => listFocusable(rootRef.current, 'button');

  const focusFirst = () => void requestAnimationFrame(() => listControls()[0]?.focus());

  // Runs after every render, because the focused row may be gone. Without a focused button the arrow keys do
  // nothing.
  useEffect(() => {
    const frame = requestAnimationFrame(() => {
      const focused = document.activeElement;
      const isKept = rootRef.current?.contains(focused) || isSidebarFocusTarget(focused);
      if (!isKept && !hasActionModalOverlayOpen()) listControls()[0]?.focus();
    });
    return () => cancelAnimationFrame(frame);
  });

  /** Up and Down move through all buttons one by one, in document order. */
  function handleKeyDown(event: KeyboardEvent) {
    // Without this, a key that is held down would open a dialog, close it, and open it again.
    if (event.repeat && isActivationEvent(event.nativeEvent)) return consumeModalKeyboardEvent(event);
    const step = steps[event.key];
    const controls = listControls();
    const current = controls.findIndex((control) => control.contains(event.target as Node));
    if (!step || current < 0) return;
    controls[current + step]?.focus();
    consumeModalKeyboardEvent(event);
  }

  return { rootRef, focusFirst, handleKeyDown };
}
