import type { PlaybackStatus } from '@qelvo/playback';
import { Spinner, TvIcon } from '@qelvo/shell';

interface PlaybackSignProps {
  readonly status: PlaybackStatus;
  readonly areControlsVisible: boolean;
}

/** Shows in the middle of the screen that the video is loading or paused. */
export function PlaybackSign({ status, areControlsVisible }: PlaybackSignProps) {
  if (status === 'loading') {
    return (
      <div className="app-playback__loading">
        <Spinner size={170} />
      </div>
    );
  }
  if (status !== 'paused' || areControlsVisible) return null;
  return (
    <div className="app-playback__paused-indicator app-playback__paused-indicator--visible">
      <TvIcon name="pause-fill" />
    </div>
  );
}
