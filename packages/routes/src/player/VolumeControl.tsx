/*
 * Draws a volume slider and a mute button from one number from 0 to 100. Both only call back, so
 * what they show changes when a new `volume` comes in. The same number sets the slider, its spoken
 * text and the style variable.
 */
import { TvIcon } from '@qelvo/shell';
import type { CSSProperties } from 'react';
import { reportQuietInteraction } from './interaction';
import type { VolumeState } from './useVolume';

interface VolumeControlProps extends VolumeState {
  readonly isFocusable: boolean;
}

export function VolumeControl({ volume, setVolume, toggleMute, isFocusable }: VolumeControlProps) {
  // There is no separate mute flag: 0 counts as muted, so dragging the slider to 0 also turns the
  // button into "Unmute".
  const muteLabel = volume === 0 ? 'Unmute' : 'Mute';
  return (
    <div className="app-playback__volume">
      <input
        type="range"
        min={0}
        max={100}
        value={volume}
        data-sn-focusable={isFocusable}
        aria-label="Volume"
        aria-valuetext={`${volume}%`}
        style={{ '--tv-volume': `${volume}%` } as CSSProperties}
        onChange={(event) => setVolume(event.target.valueAsNumber)}
        onFocus={reportQuietInteraction}
      />
      <button
        type="button"
        className="app-playback__volume-mute"
        data-sn-focusable={isFocusable}
        aria-label={muteLabel}
        title={muteLabel}
        onClick={toggleMute}
        onFocus={reportQuietInteraction}
      >
        <TvIcon name={volume === 0 ? 'speaker-muted' : 'speaker-loud'} />
      </button>
    </div>
  );
}
