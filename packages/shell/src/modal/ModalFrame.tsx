import { type ReactNode, type RefObject, useId } from 'react';
import { createPortal } from 'react-dom';
import { shellClass } from '../contracts';

interface ModalFrameProps {
  readonly containerRef: RefObject<HTMLDivElement | null>;
  readonly title: string;
  readonly message?: ReactNode;
  readonly className?: string;
  readonly overlayClassName?: string;
  readonly children: ReactNode;
}

/** The frame of every dialog: a panel with a title, above everything else. */
export function ModalFrame(props: ModalFrameProps) {
  const { containerRef, title, message, className = '', overlayClassName = '', children } = props;
  const titleId = useId();
  return createPortal(
    <div className={`${shellClass.modalOverlay} ${overlayClassName}`.trim()}>
      <div
        ref={containerRef}
        className={`app-shell__modal ${className}`.trim()}
        role="dialog"
        aria-modal="true"
        aria-labelledby={titleId}
      >
        <h2 id={titleId} className="app-shell__modal-title">
          {title}
        </h2>
        {message && <p className="app-shell__modal-message">{message}</p>}
        {children}
      </div>
    </div>,
    document.body,
  );
}
