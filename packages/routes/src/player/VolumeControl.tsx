import { TvIcon } from '@qelvo/shell';
import type { CSSProperties } from 'react';
import { reportQuietInteraction } from './interaction';
import type { VolumeState } from './useVolume';

interface VolumeControlProps extends VolumeState {
  readonly isFocusable: boolean;
}

export function VolumeControl({ volume, setVolume, toggleMute, isFocusable }: VolumeControlProps) {
  const focusable = { tabIndex: isFocusable ? 0 : -1, onFocus: reportQuietInteraction };
  const muteLabel = volume === 0 ? 'Unmute' : 'Mute';
  return (
    <div
      className="app-playback__volume"
      aria-hidden={!isFocusable}
      onClick={(event) => event.stopPropagation()}
    >
      <input
        type="range"
        min={0}
        max={100}
        value={volume}
        aria-label="Volume"
        aria-valuetext={`${volume}%`}
        style={{ '--tv-volume': `${volume}%` } as CSSProperties}
        onChange={(event) => setVolume(event.target.valueAsNumber)}
        {...focusable}
      />
      <button
        type="button"
        className="app-playback__volume-mute"
        aria-label={muteLabel}
        title={muteLabel}
        onClick={toggleMute}
        {...focusable}
      >
        <TvIcon name={volume === 0 ? 'speaker-muted' : 'speaker-loud'} />
      </button>
    </div>
  );
}
