import { warn } from '@qelvo/common';
import {
  type PlaybackProgressSnapshot,
  type PlaybackStatus,
  resolvePlaybackSessionKey,
} from '@qelvo/playback';
import type { PlaybackOverlayProps } from '@qelvo/shell';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { PlaybackSeek } from './seeking';
import { useTracks } from './tracks/useTracks';

const pollIntervalMs = 1000;
const replayDelayMs = 450;
const refusalRetryMs = 1000;

interface PlaybackOptions extends Pick<PlaybackOverlayProps, 'session' | 'playbackAdapter' | 'onProgress'> {
  /** Returns true if it plays another URL instead. */
  readonly onStatusChange: (status: PlaybackStatus) => boolean;
}

export type Playback = ReturnType<typeof usePlayback>;

/** Plays the session while the player's screen is open, and reports its progress. */
export function usePlayback({ session, playbackAdapter, onProgress, onStatusChange }: PlaybackOptions) {
  const surfaceRef = useRef<HTMLDivElement>(null);
  const [status, setStatus] = useState<PlaybackStatus>('loading');
  const [hasPicture, setHasPicture] = useState(false);
  const [subtitleHtml, setSubtitleHtml] = useState<string | null>(null);
  const [progress, setProgress] = useState<PlaybackProgressSnapshot>({
    currentTime: session.resumePosition,
    duration: session.sourceReference.playbackDuration,
  });
  const tracks = useTracks(playbackAdapter);
  const replayTimer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const cancelReplay = () => clearTimeout(replayTimer.current);
  const sessionKey = resolvePlaybackSessionKey(session);

  const followStatus = useEffectEvent((next: PlaybackStatus) => {
    if (next === 'refused') {
      // Until the next try, the player still shows that it is loading.
      replayTimer.current = setTimeout(() => onStatusChange(next) || playbackAdapter.play(), refusalRetryMs);
      return;
    }
    // If another URL is tried instead, the player goes on showing that it is loading.
    if (onStatusChange(next)) return;
    setStatus(next);
    // While the engine loads more data, the last picture stays visible.
    if (next !== 'loading') setHasPicture(next !== 'error');
    if (next === 'paused' || next === 'error') cancelReplay();
  });
  const reportProgress = useEffectEvent(onProgress);

  const mount = useEffectEvent((key: string) => {
    setHasPicture(false);
    playbackAdapter.mount({
      session,
      host: { video: null, surface: surfaceRef.current },
      onStatusChange: (next) => followStatus(next),
      onProgress(snapshot) {
        setProgress(snapshot);
        reportProgress(snapshot, key);
      },
      onSubtitleChange: setSubtitleHtml,
      onTracksChange: tracks.sync,
    });
  });

  // Corrects the shown position when the engine has ignored a seek. The new state also renders the player
  // again, which moves the progress bar of a live programme.
  const poll = useEffectEvent(() => {
    setProgress({ ...playbackAdapter.getProgressSnapshot() });
    tracks.sync();
  });

  // Depends on `sessionKey` and not on `session`, which is a new object after each progress report. Otherwise
  // each report would start the video again.
  useEffect(() => {
    mount(sessionKey);
    const pollTimer = setInterval(() => poll(), pollIntervalMs);
    return () => {
      clearInterval(pollTimer);
      clearTimeout(replayTimer.current);
      try {
        playbackAdapter.unmount();
      } catch (error) {
        warn('[playback] adapter cleanup failed', error);
      }
    };
  }, [playbackAdapter, sessionKey]);

  return {
    surfaceRef,
    status,
    /**
     * While this is false, the page covers the video area, which would otherwise show the windows behind the
     * app.
     */
    hasPicture,
    progress,
    tracks,
    subtitleHtml,
    seekBy(seconds: number) {
      playbackAdapter.seekBy(seconds);
      setProgress(playbackAdapter.getProgressSnapshot());
    },
    /** Seeks, and shows the new position before the engine has reached it. */
    seekTo({ targetTime, deltaSeconds }: PlaybackSeek) {
      setProgress({ ...progress, currentTime: targetTime });
      playbackAdapter.seekBy(deltaSeconds);
    },
    toggle() {
      // The first click of a slow double click on a channel opens the player, and the second click calls
      // `toggle`. It must not pause the stream that is just opening.
      if (status === 'loading' && !hasPicture) return;
      cancelReplay();
      void playbackAdapter.toggle();
    },
    /**
     * Call this after a change that may stop the engine, such as the choice of another subtitle. If the video
     * was playing, the engine is told to play again after a short delay.
     */
    keepPlaying() {
      // While the provider refuses the stream, the timer holds the next try.
      if (status !== 'playing') return;
      cancelReplay();
      replayTimer.current = setTimeout(() => playbackAdapter.play(), replayDelayMs);
    },
  };
}
