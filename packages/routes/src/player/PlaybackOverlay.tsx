/*
 * Keeps what outlasts one channel or episode, such as the volume, the recording and the PIN
 * prompt, and draws one `PlayerScreen` with it. The screen is keyed by the session's id, so a new
 * session starts with fresh state there while the hooks here keep theirs. A switch travels the
 * other way: the screen calls `switchTo`, which asks for access and then hands the reference to
 * `onPlayReference`.
 */
import { warn } from '@qelvo/common';
import type { SavedReference } from '@qelvo/library';
import { nativePlayerCloseEvent } from '@qelvo/playback';
import {
  createIntentFromPlayer,
  onAppEvent,
  type PlaybackOverlayProps,
  pushAppToast,
  useParentalAccess,
} from '@qelvo/shell';
import { useEffect, useRef } from 'react';
import { PlayerScreen } from './PlayerScreen';
import { useSiblings } from './siblings/useSiblings';
import { useAlternateUrl } from './useAlternateUrl';
import { useLiveRecording } from './useLiveRecording';
import { useVolume } from './useVolume';

/**
 * The player, which covers the whole window. State that must survive a change of channel or episode is kept
 * here, because each change mounts a new `PlayerScreen`.
 */
export function PlaybackOverlay(props: PlaybackOverlayProps) {
  const { session, t, playbackAdapter, spatialNavigation, onClose, onPlayReference } = props;
  const volume = useVolume(playbackAdapter);
  const recording = useLiveRecording(session);
  const siblings = useSiblings(session);
  const alternateUrl = useAlternateUrl(props);
  const access = useParentalAccess(t);
  // A ref, because `switchTo` must read the value as it is after its await, not as it was when it
  // began.
  const isOpen = useRef(false);

  useEffect(() => onAppEvent(nativePlayerCloseEvent, onClose), [onClose]);

  useEffect(() => {
    // Set here and not as the initial value, so that it turns true again if the effect runs anew
    // after its cleanup.
    isOpen.current = true;
    spatialNavigation.resume();
    spatialNavigation.setPlaybackActive(true);
    return () => {
      isOpen.current = false;
      spatialNavigation.setPlaybackActive(false);
      spatialNavigation.setPlaybackSheetActive(false);
    };
  }, [spatialNavigation]);

  async function switchTo(reference: SavedReference) {
    try {
      // The answer can take a while. If the overlay has gone by then, nothing may start to play,
      // so `isOpen` is read after the await.
      if (!(await access.ensureReferenceAccess(reference)) || !isOpen.current) return;
      onPlayReference(
        reference,
        session.isLive ? createIntentFromPlayer(reference, location.hash) : undefined,
      );
    } catch (error) {
      warn('[playback] not switched', error);
      pushAppToast({ tone: 'error', message: t('tv.playback.error.unavailable') });
    }
  }

  return (
    <>
      <PlayerScreen
        key={session.id}
        {...props}
        volume={volume}
        recording={recording}
        siblings={siblings}
        isAskingForPin={access.isPromptOpen}
        onStatusChange={alternateUrl.followStatus}
        onRetry={alternateUrl.retry}
        onSwitch={switchTo}
      />
      {access.modal}
    </>
  );
}
