import {
  consumeModalKeyboardEvent,
  getKeyCode,
  isActivationEvent,
  isEditableElement,
  listFocusable,
  resolveArrowDirection,
  shellClass,
  shouldHandleShellBackKey,
  useModalKeys,
} from '@qelvo/shell';
import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { createPortal } from 'react-dom';

interface ProviderOverlayProps {
  readonly title: string;
  /** Names the ground around the panel, which closes the dialog. */
  readonly closeLabel: string;
  readonly className: string;
  readonly onClose: () => void;
  readonly children: ReactNode;
}

/** A dialog of the page. All arrows and Tab go round its controls; text fields keep Left and Right. */
export function ProviderOverlay({ title, closeLabel, className, onClose, children }: ProviderOverlayProps) {
  const panelRef = useRef<HTMLElement>(null);
  const lastFocused = useRef<Element | null>(null);

  const listControls = () => listFocusable(panelRef.current, 'button, input');
  const findLastFocused = () => listControls().find((control) => control === lastFocused.current);

  function moveFocus(step: 1 | -1) {
    const controls = listControls();
    const focused = document.activeElement;
    const current = controls.indexOf(focused as HTMLElement);
    const next = panelRef.current?.contains(focused) ? (current + step) % controls.length : 0;
    controls.at(next)?.focus();
  }

  useModalKeys({
    containerRef: panelRef,
    takeFocus: () => (findLastFocused() ?? listControls()[0])?.focus(),
    onKeyDown(event) {
      // The keys of an input method, and those that the shell has taken for a shortcut.
      if (event.isComposing || event.defaultPrevented) return;
      const { key, shiftKey } = event;
      const keyCode = getKeyCode(event);
      const focused = document.activeElement;
      const isEditableTarget = isEditableElement(focused);
      const isSideways = key === 'ArrowLeft' || key === 'ArrowRight';
      const tab = key === 'Tab' && (shiftKey ? 'prev' : 'next');
      const direction = tab || resolveArrowDirection(key, keyCode);

      if (shouldHandleShellBackKey({ key, keyCode, isEditableTarget })) onClose();
      else if (direction && !(isEditableTarget && isSideways)) moveFocus(direction === 'next' ? 1 : -1);
      else if (isEditableTarget || !isActivationEvent(event)) return;
      // The key that opened the dialog may still be held, and must not answer its question.
      else if (!event.repeat && focused instanceof HTMLElement) focused.click();
      consumeModalKeyboardEvent(event, true);
    },
  });

  // A button loses the focus when it is disabled for the time of an action, and gets it back here.
  useLayoutEffect(() => {
    if (document.activeElement === document.body) findLastFocused()?.focus();
  });

  return createPortal(
    <div className={`${shellClass.modalOverlay} ${shellClass.providerOverlay}`}>
      <button
        type="button"
        className="app-shell__provider-backdrop"
        tabIndex={-1}
        aria-label={closeLabel}
        onClick={onClose}
      />
      <section
        ref={panelRef}
        className={className}
        role="dialog"
        aria-modal="true"
        aria-label={title}
        onFocus={({ target }) => {
          lastFocused.current = target;
        }}
      >
        {children}
      </section>
    </div>,
    document.body,
  );
}
