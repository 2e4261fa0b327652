import { type RefObject, useLayoutEffect, useState } from 'react';
import { consumeEvent, isActivationEvent } from '../keys';
import { isTopmostModal } from './openModals';

const activationCooldownMs = 260;

export interface ModalActivationGate {
  reset(): void;
  /** True when the key was an activation key; it is consumed then, whether or not it activated. */
  onActivationKeyDown(event: KeyboardEvent, onActivate: () => void): boolean;
  onActivationKeyUp(event: KeyboardEvent): boolean;
  isUnlocked(): boolean;
}

/**
 * Keeps a dialog from acting on the key press that opened it, on a held key and on a double press: it
 * acts only after it has seen a key released.
 */
export function createModalActivationGate(): ModalActivationGate {
  let unlocked = false;
  let lastActivationAtMs = Number.NEGATIVE_INFINITY;
  return {
    reset() {
      unlocked = false;
      lastActivationAtMs = Number.NEGATIVE_INFINITY;
    },
    onActivationKeyDown(event, onActivate) {
      if (!isActivationEvent(event)) return false;
      const now = performance.now();
      if (unlocked && !event.repeat && now - lastActivationAtMs >= activationCooldownMs) {
        lastActivationAtMs = now;
        unlocked = false;
        onActivate();
      }
      consumeEvent(event, true);
      return true;
    },
    onActivationKeyUp(event) {
      if (!isActivationEvent(event)) return false;
      unlocked = true;
      consumeEvent(event, true);
      return true;
    },
    isUnlocked: () => unlocked,
  };
}

/** One gate for a dialog's life, unlocked by any activation key released while the dialog is on top. */
export function useModalActivationGate(container: RefObject<HTMLElement | null>) {
  const [gate] = useState(createModalActivationGate);
  useLayoutEffect(() => {
    gate.reset();
    const handleKeyUp = (event: KeyboardEvent) => {
      if (isTopmostModal(container)) gate.onActivationKeyUp(event);
    };
    window.addEventListener('keyup', handleKeyUp, true);
    return () => window.removeEventListener('keyup', handleKeyUp, true);
  }, [gate, container]);
  return gate;
}
