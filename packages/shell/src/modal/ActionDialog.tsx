import { type ReactNode, useRef } from 'react';
import { ModalFrame } from './ModalFrame';
import { useModalActionNavigation } from './useModalActionNavigation';

export interface DialogAction {
  /** Needed only if two actions have the same label. Otherwise, the label identifies the action. */
  readonly id?: string;
  readonly label: string;
  readonly onActivate: () => void;
  /** "danger" marks an action that destroys something. At most one action of a dialog is "primary". */
  readonly tone?: 'primary' | 'danger';
  readonly isDisabled?: boolean;
  /** For an action that chooses an option: true if this option is the current one. */
  readonly isChosen?: boolean;
  /** True if this action has the focus when the dialog opens. By default, the first action has it. */
  readonly hasInitialFocus?: boolean;
}

interface ActionDialogProps {
  readonly title: string;
  readonly message?: ReactNode;
  readonly actions: readonly DialogAction[];
  /** True for a menu, whose actions stand one below the other. */
  readonly isStacked?: boolean;
  readonly onCancel: () => void;
  readonly children?: ReactNode;
}

/** A dialog that asks a question or shows a menu. Each action is a button. */
export function ActionDialog(props: ActionDialogProps) {
  const { title, message, actions, isStacked = false, onCancel, children } = props;
  const containerRef = useRef<HTMLDivElement>(null);
  useModalActionNavigation({ containerRef, onCancel, initialFocus: '[data-initial-focus]' });
  return (
    <ModalFrame containerRef={containerRef} title={title} message={message}>
      {children}
      <div className={`app-shell__modal-actions${isStacked ? ' app-shell__modal-actions--stacked' : ''}`}>
        {actions.map((action) => (
          <button
            key={action.id ?? action.label}
            type="button"
            className={`app-shell__modal-action${action.tone ? ` app-shell__modal-action--${action.tone}` : ''}`}
            // With `disabled`, a button that becomes grey would lose the focus.
            aria-disabled={action.isDisabled}
            aria-pressed={action.isChosen}
            data-initial-focus={action.hasInitialFocus || undefined}
            onClick={action.isDisabled ? undefined : action.onActivate}
          >
            {action.label}
            {action.isChosen && (
              <span className="tv-tick" aria-hidden="true">
                ✓
              </span>
            )}
          </button>
        ))}
      </div>
    </ModalFrame>
  );
}
