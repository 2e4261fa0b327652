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

interface PlaybackOptions extends Pick<PlaybackOverlayProps, 'session' | 'playbackAdapter' | 'onProgress'> {
  readonly onStatusChange: (status: PlaybackStatus) => void;
}

export type Playback = ReturnType<typeof usePlayback>;

/** Plays the session for as long as the screen shows it, and tells how far it is. */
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
    setStatus(next);
    // A picture that waits for more data stays in sight.
    if (next !== 'loading') setHasPicture(next !== 'error');
    if (next === 'paused' || next === 'error') cancelReplay();
    onStatusChange(next);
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

  // Takes back a seek that the player never made. Drawing each second also moves the programme's bar.
  const poll = useEffectEvent(() => {
    setProgress({ ...playbackAdapter.getProgressSnapshot() });
    tracks.sync();
  });

  // Each report of progress brings a new session record with the same key, which must not start anything.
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
    /** Without one, whatever lies behind the window would show through the page. */
    hasPicture,
    progress,
    tracks,
    subtitleHtml,
    seekBy: (seconds: number) => playbackAdapter.seekBy(seconds),
    /** Seeks, and shows the new place before the player has got there. */
    seekTo({ targetTime, deltaSeconds }: PlaybackSeek) {
      setProgress({ ...progress, currentTime: targetTime });
      playbackAdapter.seekBy(deltaSeconds);
    },
    toggle() {
      cancelReplay();
      void playbackAdapter.toggle();
    },
    /** For a change that may stall the engine: what plays now is told to go on a moment later. */
    keepPlaying() {
      cancelReplay();
      if (status === 'playing') replayTimer.current = setTimeout(() => playbackAdapter.play(), replayDelayMs);
    },
  };
}
