import { type RefObject, useEffectEvent, useLayoutEffect } from 'react';
import { createModalActivationGate, type ModalActivationGate } from './activationGate';
import { isTopmostModal, openModal } from './openModals';

interface ModalKeysOptions {
  /** The dialog's panel, without the overlay around it. */
  readonly containerRef: RefObject<HTMLElement | null>;
  /** Called when the dialog opens, and whenever the focus has left it. Moves the focus into the dialog. */
  readonly takeFocus: () => void;
  /** Called for each key. It must consume the keys to which the dialog reacts. */
  readonly onKeyDown: (event: KeyboardEvent, gate: ModalActivationGate) => void;
}

/** Each key goes to the open dialog before the page behind it, and the focus stays inside the dialog. */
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
