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
  /** The dialog's panel, without the overlay around it. */
  readonly containerRef: RefObject<HTMLElement | null>;
  readonly onCancel: () => void;
  /** The selector of the action that has the focus first. By default, the first action. */
  readonly initialFocus?: string;
}

const actionSelector = '.app-shell__modal-action';
/** The arrows don't lead to a grey action, but one that turns grey while it has the focus keeps it. */
const reachableSelector = `${actionSelector}:not([aria-disabled="true"]), .tv-input`;
const editingKeys = [' ', 'Backspace', 'ArrowLeft', 'ArrowRight'];

/**
 * Handles a dialog's keys: arrows move through its actions, Back cancels, Enter clicks. These keys never
 * reach the screen behind the dialog.
 */
export function useModalActionNavigation(options: ModalActionNavigationOptions) {
  const { containerRef, onCancel, initialFocus } = options;
  const bounceState = useRef<ModalBounceState | null>(null);

  const getFocusableButtons = () => listFocusable(containerRef.current, reachableSelector);

  const activateFocusedButton = () => {
    const focused = document.activeElement;
    // Enter in a text field clicks the dialog's first action.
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
