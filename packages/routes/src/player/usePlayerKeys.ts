import { isPlaybackBackKey, type PlaybackAdapter } from '@qelvo/playback';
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
  focusPrimaryControl,
  focusPrimaryControlWithRetry,
  isControlButtonFocused,
  isProgressBarFocused,
  moveFocusAmongControls,
  pressFocusedButton,
} from './playerFocus';
import type { PlayerLayer } from './playerLayer';
import { seekStepSeconds } from './seeking';

interface PlayerKeysOptions {
  readonly isLive: boolean;
  readonly playbackAdapter: PlaybackAdapter;
  readonly spatialNavigation: AppSpatialNavigationController;
  readonly onClose: () => void;
  readonly layer?: PlayerLayer | null;
}

const mediaSeekSteps: Readonly<Record<string, number>> = {
  MediaRewind: -seekStepSeconds,
  MediaFastForward: seekStepSeconds,
};

/** While the player is open it hears every key first. Only a dialog above it goes before. */
export function usePlayerKeys(options: PlayerKeysOptions) {
  const { isLive, playbackAdapter, spatialNavigation, onClose, layer } = options;

  function revealControls() {
    reportInteraction();
    setTimeout(focusPrimaryControlWithRetry);
  }

  function moveAmongControls(event: KeyboardEvent, direction: Direction) {
    const isSideways = direction === 'left' || direction === 'right';
    // The bar seeks by these keys itself.
    if (isSideways && isProgressBarFocused()) return;
    consumeModalKeyboardEvent(event);
    if (isSideways && !isControlButtonFocused()) {
      if (!focusPrimaryControl()) revealControls();
    } else if (!spatialNavigation.move(direction)) moveFocusAmongControls(direction);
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
      if (layer) layer.close();
      else onClose();
    } else if (direction && layer) {
      consumeModalKeyboardEvent(event);
      layer.moveFocus(direction);
    } else if (direction) {
      moveAmongControls(event, direction);
    } else if (isActivation) {
      consumeModalKeyboardEvent(event, true);
      // The key that opened the player may still be held.
      if (event.repeat) return;
      if (layer) layer.activate();
      else pressFocusedButton();
    } else if (isPlayPause && !layer) {
      consumeModalKeyboardEvent(event);
      void playbackAdapter.toggle();
    } else if (seekSeconds && !isLive) {
      consumeModalKeyboardEvent(event);
      playbackAdapter.seekBy(seekSeconds);
    }
  });

  useEffect(() => {
    const listeners = new AbortController();
    const capture = { capture: true, signal: listeners.signal };
    window.addEventListener('keydown', (event) => handleKeyDown(event), capture);
    // Letting the space bar go would press the focused button once more.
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
