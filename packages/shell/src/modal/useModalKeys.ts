import { type RefObject, useEffectEvent, useLayoutEffect } from 'react';
import { createModalActivationGate, type ModalActivationGate } from './activationGate';
import { isTopmostModal, openModal } from './openModals';

interface ModalKeysOptions {
  /** The dialog's panel, without the overlay around it. */
  readonly containerRef: RefObject<HTMLElement | null>;
  /** Moves the focus into the dialog: when the dialog opens, and whenever the focus has left it. */
  readonly takeFocus: () => void;
  /** Consumes the keys that the dialog understands. */
  readonly onKeyDown: (event: KeyboardEvent, gate: ModalActivationGate) => void;
}

/** Gives an open dialog the keys before anything behind it, and keeps the focus inside. */
export function useModalKeys({ containerRef, ...options }: ModalKeysOptions) {
  const takeFocus = useEffectEvent(options.takeFocus);
  const handleKeyDown = useEffectEvent(options.onKeyDown);

  useLayoutEffect(() => {
    const close = openModal(containerRef);
    takeFocus();

    const gate = createModalActivationGate();
    const listeners = new AbortController();
    const listen = <Type extends 'keydown' | 'keyup' | 'focusin'>(
      type: Type,
      listener: (event: WindowEventMap[Type]) => void,
    ) =>
      window.addEventListener(type, (event) => isTopmostModal(containerRef) && listener(event), {
        capture: true,
        signal: listeners.signal,
      });
    listen('keydown', (event) => handleKeyDown(event, gate));
    listen('keyup', gate.onKeyUp);
    listen('focusin', ({ target }) => {
      if (target instanceof Node && !containerRef.current?.contains(target)) takeFocus();
    });
    return () => {
      listeners.abort();
      close();
    };
  }, [containerRef]);
}
