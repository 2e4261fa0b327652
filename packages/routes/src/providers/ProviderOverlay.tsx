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
  /** The label of the backdrop around the dialog. A click on the backdrop closes the dialog. */
  readonly closeLabel: string;
  readonly className: string;
  /** True while an action runs. If the focus is lost during that time, it is restored afterwards. */
  readonly isBusy?: boolean;
  readonly onClose: () => void;
  readonly children: ReactNode;
}

/**
 * A dialog of the Providers screen. The arrow keys and Tab move through its controls, but in a text field
 * Left and Right move the cursor.
 */
export function ProviderOverlay(props: ProviderOverlayProps) {
  const { title, closeLabel, className, isBusy = false, onClose, children } = props;
  const panelRef = useRef<HTMLElement>(null);
  const lastFocused = useRef<Element | null>(null);

  const listControls = () => listFocusable(panelRef.current, 'button, input');
  const findLastFocused = () => listControls().find((control) => control === lastFocused.current);
  const takeFocus = () => (findLastFocused() ?? listControls()[0])?.focus();

  function moveFocus(step: 1 | -1) {
    const controls = listControls();
    const focused = document.activeElement;
    const current = controls.indexOf(focused as HTMLElement);
    const next = panelRef.current?.contains(focused) ? (current + step) % controls.length : 0;
    controls.at(next)?.focus();
  }

  useModalKeys({
    containerRef: panelRef,
    takeFocus,
    onKeyDown(event) {
      // Ignores keys that an input method uses to compose text, and keys that have already been handled.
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
      // Ignores a key that is held down: it may be the one that opened the dialog.
      else if (!event.repeat && focused instanceof HTMLElement) focused.click();
      consumeModalKeyboardEvent(event, true);
    },
  });

  // A button that is disabled during an action loses the focus. After the action it gets the focus back, or
  // the first control does if the button is still disabled.
  useLayoutEffect(() => {
    const focused = document.activeElement;
    if (!isBusy && (focused === document.body || focused?.matches(':disabled'))) takeFocus();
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
