import { warn } from '@qelvo/common';
import {
  type PlaybackAdapter,
  type PlaybackProgressSnapshot,
  type PlaybackSession,
  type PlaybackStatus,
  resolvePlaybackSessionKey,
} from '@qelvo/playback';
import type { PlaybackOverlayProps } from '@qelvo/shell';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { PlaybackSeek } from './seeking';

interface PlaybackOptions {
  readonly session: PlaybackSession;
  readonly playbackAdapter: PlaybackAdapter;
  readonly onProgress: PlaybackOverlayProps['onProgress'];
}

/** Plays the session for as long as the screen shows it, and tells how far it is. */
export function usePlayback({ session, playbackAdapter, onProgress }: PlaybackOptions) {
  const surfaceRef = useRef<HTMLDivElement>(null);
  const [status, setStatus] = useState<PlaybackStatus>('loading');
  const [hasPicture, setHasPicture] = useState(false);
  const [progress, setProgress] = useState<PlaybackProgressSnapshot>({
    currentTime: session.resumePosition,
    duration: session.sourceReference.playbackDuration,
  });
  const sessionKey = resolvePlaybackSessionKey(session);

  const mount = useEffectEvent((key: string) => {
    setHasPicture(false);
    playbackAdapter.mount({
      session,
      host: { video: null, surface: surfaceRef.current },
      onStatusChange(next) {
        setStatus(next);
        // A picture that waits for more data stays in sight.
        if (next !== 'loading') setHasPicture(next !== 'error');
      },
      onProgress(snapshot) {
        setProgress(snapshot);
        onProgress(snapshot, key);
      },
    });
  });

  // Each report of progress brings a new session record with the same key, which must not start anything.
  useEffect(() => {
    mount(sessionKey);
    return () => {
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
    /** Seeks, and shows the new place before the player has got there. */
    seekTo({ targetTime, deltaSeconds }: PlaybackSeek) {
      setProgress({ ...progress, currentTime: targetTime });
      playbackAdapter.seekBy(deltaSeconds);
    },
  };
}
