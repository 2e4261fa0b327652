import { onAppEvent } from '@qelvo/shell';
import { type RefObject, useEffect, useEffectEvent, useState } from 'react';
import { focusPrimaryControlWithRetry, isNoControlFocused, isProgressBarFocused } from './playerFocus';
import type { PlayerLayers } from './useLayers';

const hideDelayMs = 5000;

interface ControlsVisibilityOptions {
  readonly rootRef: RefObject<HTMLElement | null>;
  /** While true, the controls appear and stay visible. */
  readonly isHeld: boolean;
  readonly layers: PlayerLayers;
}

/**
 * Shows the controls when the person does something, and hides them a few seconds later. They stay visible
 * while a panel or list is open.
 */
export function useControlsVisibility({ rootRef, isHeld, layers }: ControlsVisibilityOptions) {
  const [isVisible, setVisible] = useState(true);
  const staysVisible = isHeld || layers.openName !== null;

  const recoverFocus = useEffectEvent(() => {
    if (!isNoControlFocused()) return;
    if (layers.openName) layers.layerRef.current?.takeFocus();
    else focusPrimaryControlWithRetry();
  });

  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const reveal = () => {
      setVisible(true);
      clearTimeout(timer);
      if (!staysVisible) timer = setTimeout(setVisible, hideDelayMs, false);
    };
    const followPointer = ({ target }: PointerEvent) => {
      if (target instanceof Node && rootRef.current?.contains(target)) reveal();
    };
    const stopListening = onAppEvent('qelvo:playback-interaction', (detail) => {
      reveal();
      if (!detail?.preserveFocus) setTimeout(recoverFocus);
    });
    window.addEventListener('pointermove', followPointer, { passive: true });
    reveal();
    return () => {
      clearTimeout(timer);
      stopListening();
      window.removeEventListener('pointermove', followPointer);
    };
  }, [rootRef, staysVisible]);

  const focusRevealedControls = useEffectEvent(() => {
    if (!layers.openName && !isProgressBarFocused()) focusPrimaryControlWithRetry();
  });
  useEffect(() => {
    if (!isVisible) return;
    const timer = setTimeout(focusRevealedControls);
    return () => clearTimeout(timer);
  }, [isVisible]);

  return isVisible;
}
