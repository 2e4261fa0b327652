import { type ReactNode, useId, useRef } from 'react';
import { createPortal } from 'react-dom';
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
  const titleId = useId();
  useModalActionNavigation({ containerRef, onCancel, initialFocus: '[data-initial-focus]' });
  return createPortal(
    <div className="app-shell__modal-overlay">
      <div
        ref={containerRef}
        className="app-shell__modal"
        role="dialog"
        aria-modal="true"
        aria-labelledby={titleId}
      >
        <h2 id={titleId} className="app-shell__modal-title">
          {title}
        </h2>
        {message && <p className="app-shell__modal-message">{message}</p>}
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
      </div>
    </div>,
    document.body,
  );
}
