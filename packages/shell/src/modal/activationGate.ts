import { consumeModalKeyboardEvent, isActivationEvent } from '../keys/keyMeanings';

const activationCooldownMs = 260;

let isKeyReleased = false;

/**
 * Notes whether the last pressed key has been released. If it has, a dialog that opens now can accept the
 * next key press at once.
 */
export function watchKeyReleases(): () => void {
  const listeners = new AbortController();
  const options = { capture: true, signal: listeners.signal };
  window.addEventListener('keydown', () => (isKeyReleased = false), options);
  window.addEventListener('keyup', () => (isKeyReleased = true), options);
  return () => {
    listeners.abort();
    isKeyReleased = false;
  };
}

export interface ModalActivationGate {
  /** Returns true for a key such as Enter. The key is then consumed, even if `onActivate` wasn't called. */
  onActivationKeyDown(event: KeyboardEvent, onActivate: () => void): boolean;
  onKeyUp(event: KeyboardEvent): void;
}

/**
 * A dialog accepts a key such as Enter only after a key has been released. Otherwise, the key press that
 * opened the dialog could also click one of its buttons.
 */
export function createModalActivationGate(): ModalActivationGate {
  let isUnlocked = isKeyReleased;
  let lastActivationAtMs = Number.NEGATIVE_INFINITY;
  return {
    onActivationKeyDown(event, onActivate) {
      if (!isActivationEvent(event)) return false;
      const now = performance.now();
      if (isUnlocked && !event.repeat && now - lastActivationAtMs >= activationCooldownMs) {
        lastActivationAtMs = now;
        isUnlocked = false;
        onActivate();
      }
      consumeModalKeyboardEvent(event, true);
      return true;
    },
    // Any released key unlocks, because any key may have been held down when the dialog opened.
    onKeyUp(event) {
      isUnlocked = true;
      if (isActivationEvent(event)) consumeModalKeyboardEvent(event, true);
    },
  };
}
