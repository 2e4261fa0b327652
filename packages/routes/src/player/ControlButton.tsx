/*
 * Gives the player's controls one shared button, which handles labels, pressed and busy states.
 * Focus and accepted presses are both passed to `reportInteraction`.
 */
import type { ReactNode } from 'react';
import { reportInteraction } from './interaction';

interface ControlButtonProps {
  readonly className?: string;
  readonly label: string;
  readonly isFocusable: boolean;
  /**
   * Left undefined for a plain button, so that React omits `aria-pressed` and it isn't announced
   * as a toggle.
   */
  readonly isPressed?: boolean;
  /** A busy button ignores presses, but keeps the focus. */
  readonly isBusy?: boolean;
  readonly onPress: (button: HTMLElement) => void;
  readonly children: ReactNode;
}

export function ControlButton(props: ControlButtonProps) {
  const { className, label, isFocusable, isPressed, isBusy, onPress, children } = props;
  return (
    <button
      type="button"
      className={`app-playback__control-button ${className ?? ''}`}
      data-sn-focusable={isFocusable}
      aria-label={label}
      title={label}
      aria-pressed={isPressed}
      aria-disabled={isBusy || undefined}
      onFocus={reportInteraction}
      onClick={({ currentTarget }) => {
        // `aria-disabled` doesn't block clicks as `disabled` would, so a busy button has to stop
        // them here.
        if (isBusy) return;
        reportInteraction();
        onPress(currentTarget);
      }}
    >
      {children}
    </button>
  );
}
