import { type ReactNode, useRef } from 'react';
import { ModalFrame } from './ModalFrame';
import { useModalActionNavigation } from './useModalActionNavigation';

export interface DialogAction {
  readonly label: string;
  readonly onActivate: () => void;
  /** "danger" destroys something; a dialog has one "primary" action at the most. */
  readonly tone?: 'primary' | 'danger';
  readonly isDisabled?: boolean;
  /** Where the focus stands when the dialog opens; otherwise on the first action. */
  readonly hasInitialFocus?: boolean;
}

interface ActionDialogProps {
  readonly title: string;
  readonly message?: ReactNode;
  readonly actions: readonly DialogAction[];
  /** For menus: the actions stand one below the other. */
  readonly isStacked?: boolean;
  readonly onCancel: () => void;
  readonly children?: ReactNode;
}

/** A question with its answers, or a menu of actions, above everything else. */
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
            key={action.label}
            type="button"
            className={`app-shell__modal-action${action.tone ? ` app-shell__modal-action--${action.tone}` : ''}`}
            disabled={action.isDisabled}
            data-initial-focus={action.hasInitialFocus || undefined}
            onClick={action.onActivate}
          >
            {action.label}
          </button>
        ))}
      </div>
    </ModalFrame>
  );
}
