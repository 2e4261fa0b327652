import { type PlaybackOverlayProps, TvIcon } from '@qelvo/shell';
import { useRef } from 'react';
import { ControlsRow } from './ControlsRow';
import { fadingClass } from './fadingClass';
import { reportInteraction, reportQuietInteraction } from './interaction';
import { PlaybackError } from './PlaybackError';
import { PlaybackSign } from './PlaybackSign';
import { PlayerHeader } from './PlayerHeader';
import { ProgressBar } from './ProgressBar';
import { RecordButton } from './RecordButton';
import { useControlsVisibility } from './useControlsVisibility';
import { usePlayback } from './usePlayback';
import { usePlayerKeys } from './usePlayerKeys';
import type { VolumeState } from './useVolume';

interface PlayerScreenProps extends PlaybackOverlayProps {
  readonly volume: VolumeState | null;
}

/** One film, episode or channel: its picture, and what is drawn over it. */
export function PlayerScreen(props: PlayerScreenProps) {
  const { session, t, playbackAdapter, spatialNavigation, volume, onClose, onProgress } = props;
  const { isLive } = session;
  const rootRef = useRef<HTMLDivElement>(null);
  const playback = usePlayback({ session, playbackAdapter, onProgress });
  const { status } = playback;
  const isVisible = useControlsVisibility({ rootRef, isHeld: status === 'error' });
  usePlayerKeys({ isLive, playbackAdapter, spatialNavigation, onClose });

  function pressPicture() {
    reportInteraction();
    if (isVisible) void playbackAdapter.toggle();
  }

  function retry() {
    void playbackAdapter.play();
    // The pressed button goes with the error, and the focus with it.
    reportInteraction();
  }

  return (
    <section
      ref={rootRef}
      className="app-playback app-playback--desktop"
      tabIndex={-1}
      aria-label={session.title}
      onPointerDownCapture={reportQuietInteraction}
    >
      {window.qelvoDesktop?.platform === 'win32' && <div className="app-playback__windows-hit-test-plane" />}
      <button
        type="button"
        className={fadingClass('app-playback__desktop-back', isVisible)}
        data-sn-focusable="true"
        aria-label="Back to library"
        title="Back to library"
        onClick={onClose}
      >
        <TvIcon name="back" />
      </button>
      <div className={fadingClass('app-playback__backdrop', isVisible)} />
      <div className="app-playback__frame">
        <PlayerHeader session={session} isVisible={isVisible}>
          {status === 'error' && <PlaybackError t={t} onRetry={retry} />}
        </PlayerHeader>
        <div className="app-playback__surface">
          {/* biome-ignore lint/a11y: for the pointer only; the controls above do the same by keys. */}
          <div
            ref={playback.surfaceRef}
            onClick={pressPicture}
            className={`app-playback__native-surface${playback.hasPicture ? '' : ' app-playback__native-surface--empty'}`}
          />
          <PlaybackSign status={status} areControlsVisible={isVisible} />
          <ControlsRow
            isVisible={isVisible}
            isLive={isLive}
            status={status}
            playbackAdapter={playbackAdapter}
            volume={volume}
            t={t}
          >
            {isLive && <RecordButton session={session} programTitle={null} isFocusable={isVisible} t={t} />}
          </ControlsRow>
        </div>
        {!isLive && (
          <ProgressBar
            progress={playback.progress}
            isVisible={isVisible}
            onSeekBy={playbackAdapter.seekBy}
            onSeekTo={playback.seekTo}
            t={t}
          />
        )}
      </div>
    </section>
  );
}
