/*
 * Lays out the player's bottom controls: seeking and play or pause, then the caller's extra
 * buttons, then the volume. Presses go straight to the `playback` object, whose status in turn
 * selects the play or pause icon. `isVisible` fades the row and also decides whether its own
 * buttons can be focused.
 */
import type { Translator } from '@qelvo/i18n';
import { TvIcon } from '@qelvo/shell';
import type { ReactNode } from 'react';
import { ControlButton } from './ControlButton';
import { fadingClass } from './fadingClass';
import { seekStepSeconds } from './seeking';
import type { Playback } from './usePlayback';
import type { VolumeState } from './useVolume';
import { VolumeControl } from './VolumeControl';

interface ControlsRowProps {
  readonly isVisible: boolean;
  readonly isLive: boolean;
  readonly playback: Playback;
  /**
   * With null, the volume control is left out.
   */
  readonly volume: VolumeState | null;
  readonly t: Translator;
  /** More buttons, shown in the corner. */
  readonly children?: ReactNode;
}

export function ControlsRow(props: ControlsRowProps) {
  const { isVisible, isLive, playback, volume, t, children } = props;
  // Any status other than "playing" shows the play button.
  const isPlaying = playback.status === 'playing';
  const utilities = `app-playback__utilities${isLive ? '' : ' app-playback__utilities--on-demand'}`;

  // The sign of `seconds` gives the direction: rewind passes `-seekStepSeconds`. For live playback
  // this returns false, which React renders as nothing, so only play or pause is left in the
  // group.
  const renderSeekButton = (name: 'rewind' | 'forward', seconds: number) =>
    !isLive && (
      <ControlButton
        className={`app-playback__control-${name}`}
        label={t(`tv.playback.action.${name}.seconds`)}
        isFocusable={isVisible}
        onPress={() => playback.seekBy(seconds)}
      >
        <TvIcon name={`${name}-10`} />
      </ControlButton>
    );

  // The row stays mounted while hidden, so its buttons are told through `isFocusable` not to take
  // the focus. Buttons in `children` have to be given this by the caller.
  return (
    <div className={fadingClass('app-playback__controls-row', isVisible)}>
      <div className="app-playback__transport">
        {renderSeekButton('rewind', -seekStepSeconds)}
        <ControlButton
          className="app-playback__control-play"
          label={t(isPlaying ? 'desktop.download.action.pause' : 'desktop.download.action.play')}
          isFocusable={isVisible}
          onPress={playback.toggle}
        >
          <TvIcon name={isPlaying ? 'pause-fill' : 'play-fill'} />
        </ControlButton>
        {renderSeekButton('forward', seekStepSeconds)}
      </div>
      <div className={utilities}>{children}</div>
      {volume && <VolumeControl {...volume} isFocusable={isVisible} />}
    </div>
  );
}
