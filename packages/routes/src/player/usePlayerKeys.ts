import { isPlaybackBackKey, resolveSidebarArrowAction } from '@qelvo/playback';
import {
  type AppSpatialNavigationController,
  consumeModalKeyboardEvent,
  type Direction,
  hasActionModalOverlayOpen,
  isActivationEvent,
  resolveDirectionFromKeyboard,
} from '@qelvo/shell';
import { useEffect, useEffectEvent } from 'react';
import { reportInteraction, reportQuietInteraction } from './interaction';
import {
  focusPrimaryControlWithRetry,
  isControlButtonFocused,
  isNoControlFocused,
  isProgressBarFocused,
  moveFocusAmongControls,
  pressFocusedButton,
} from './playerFocus';
import { seekStepSeconds } from './seeking';
import type { PlayerLayers } from './useLayers';
import type { Playback } from './usePlayback';

interface PlayerKeysOptions {
  readonly isLive: boolean;
  readonly hasSiblings: boolean;
  /** True while the controls are visible. */
  readonly isVisible: boolean;
  readonly playback: Playback;
  readonly layers: PlayerLayers;
  readonly spatialNavigation: AppSpatialNavigationController;
  readonly onClose: () => void;
}

const mediaSeekSteps: Readonly<Record<string, number>> = {
  MediaRewind: -seekStepSeconds,
  MediaFastForward: seekStepSeconds,
};

const isSideways = (direction: Direction) => direction === 'left' || direction === 'right';

/** While the player is open, only the desktop shortcuts and a dialog above the player get a key before it. */
export function usePlayerKeys(options: PlayerKeysOptions) {
  const { isLive, hasSiblings, isVisible, playback, layers, spatialNavigation, onClose } = options;

  function moveAmongControls(direction: Direction) {
    if (!isSideways(direction)) spatialNavigation.move(direction) || moveFocusAmongControls(direction);
    else if (!isControlButtonFocused()) focusPrimaryControlWithRetry();
    // Moves to the next button in order. `spatialNavigation` alone would choose the nearest control, which in
    // some windows is the volume control.
    else moveFocusAmongControls(direction) || spatialNavigation.move(direction);
  }

  function handleArrow(event: KeyboardEvent, direction: Direction) {
    const opensList = direction === 'right' && !isVisible && hasSiblings;
    const action = resolveSidebarArrowAction({
      direction,
      isSidebarOpen: layers.openName === 'siblings',
      isProgressFocused: isVisible && isSideways(direction) && isProgressBarFocused(),
      isControlsFocused: isControlButtonFocused(),
    });
    // The focused progress bar handles these keys itself and seeks.
    if (action === 'passthrough') return;
    consumeModalKeyboardEvent(event);
    if (action === 'close') layers.close();
    else if (layers.openName) layers.layerRef.current?.moveFocus(direction);
    else if (opensList) layers.open('siblings', document.activeElement);
    else moveAmongControls(direction);
  }

  const handleKeyDown = useEffectEvent((event: KeyboardEvent) => {
    if (hasActionModalOverlayOpen()) return;
    const isActivation = isActivationEvent(event);
    const isPlayPause = event.key === 'MediaPlayPause';
    const direction = resolveDirectionFromKeyboard(event);
    const seekSeconds = mediaSeekSteps[event.key];

    spatialNavigation.resume();
    if (isActivation || isPlayPause) reportQuietInteraction();
    else reportInteraction();

    if (isPlaybackBackKey(event)) {
      consumeModalKeyboardEvent(event);
      if (layers.openName) layers.close();
      else onClose();
    } else if (direction) {
      handleArrow(event, direction);
    } else if (isActivation) {
      consumeModalKeyboardEvent(event, true);
      // Ignores a key that is held down: it may be the one that opened the player.
      if (event.repeat) return;
      if (isNoControlFocused()) layers.layerRef.current?.takeFocus();
      pressFocusedButton();
    } else if (isPlayPause && !layers.openName) {
      consumeModalKeyboardEvent(event);
      playback.toggle();
    } else if (seekSeconds && !isLive) {
      consumeModalKeyboardEvent(event);
      playback.seekBy(seekSeconds);
    }
  });

  useEffect(() => {
    const listeners = new AbortController();
    const capture = { capture: true, signal: listeners.signal };
    window.addEventListener('keydown', (event) => handleKeyDown(event), capture);
    // When the space bar is released, the browser would press the focused button a second time.
    window.addEventListener(
      'keyup',
      (event) => {
        if (isActivationEvent(event) && !hasActionModalOverlayOpen()) consumeModalKeyboardEvent(event, true);
      },
      capture,
    );
    return () => listeners.abort();
  }, []);
}
