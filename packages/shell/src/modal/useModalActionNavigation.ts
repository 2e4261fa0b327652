import { type RefObject, useRef } from 'react';
import { listFocusable } from '../focus/focusable';
import {
  consumeModalKeyboardEvent,
  getKeyCode,
  isBackKeyEvent,
  isEditableElement,
  resolveArrowDirection,
} from '../keys/keyMeanings';
import { type ModalBounceState, resolveModalDirectionalNavigation } from './directionalNavigation';
import { useModalKeys } from './useModalKeys';

interface ModalActionNavigationOptions {
  /** The dialog's inner element. */
  readonly containerRef: RefObject<HTMLElement | null>;
  readonly onCancel: () => void;
  /** Finds the actions and text fields; those of the common dialog when absent. */
  readonly selector?: string;
  /** Finds the action that has the focus at first; the first one when absent. */
  readonly initialFocus?: string;
}

const actionSelector = '.app-shell__modal-action';
const editingKeys = [' ', 'Backspace', 'ArrowLeft', 'ArrowRight'];

/**
 * Gives a dialog its keys: arrows go round its actions, Back cancels, Enter clicks. No key that it
 * understands reaches the screen behind it.
 */
export function useModalActionNavigation(options: ModalActionNavigationOptions) {
  const { containerRef, onCancel, selector = `${actionSelector}, .tv-input`, initialFocus } = options;
  const bounceState = useRef<ModalBounceState | null>(null);

  const getFocusableButtons = () => listFocusable(containerRef.current, selector);

  const activateFocusedButton = () => {
    const focused = document.activeElement;
    // Enter in a text field means the first action.
    const button = isEditableElement(focused) ? containerRef.current?.querySelector(actionSelector) : focused;
    if (button instanceof HTMLElement && containerRef.current?.contains(button)) button.click();
  };

  useModalKeys({
    containerRef,
    takeFocus() {
      const buttons = getFocusableButtons();
      const wanted = initialFocus ? buttons.find((button) => button.matches(initialFocus)) : undefined;
      (wanted ?? buttons[0])?.focus();
    },
    onKeyDown(event, gate) {
      if (isEditableElement(event.target) && (event.isComposing || editingKeys.includes(event.key))) return;
      if (gate.onActivationKeyDown(event, activateFocusedButton)) return;
      const keyCode = getKeyCode(event);
      if (isBackKeyEvent(event.key, keyCode)) {
        onCancel();
        consumeModalKeyboardEvent(event, true);
        return;
      }
      const direction = resolveArrowDirection(event.key, keyCode);
      if (!direction) return;
      const buttons = getFocusableButtons();
      const result = resolveModalDirectionalNavigation({
        direction,
        focusableCount: buttons.length,
        currentIndex: buttons.indexOf(document.activeElement as HTMLElement),
        previousBounceState: bounceState.current,
        nowMs: performance.now(),
      });
      bounceState.current = result.nextBounceState;
      if (result.shouldMoveFocus) buttons[result.nextFocusIndex]?.focus();
      if (result.shouldConsumeEvent) consumeModalKeyboardEvent(event, true);
    },
  });
}
