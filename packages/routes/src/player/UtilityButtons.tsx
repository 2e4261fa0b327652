/*
 * Draws the small buttons that fit the session and the adapter. `recording`, `hasSiblings`,
 * `isLive` and two capabilities decide over one button each, so the set can differ between a
 * channel and a film. The record button acts on `recording` directly, while the others pass the
 * name of a layer to `onOpen` and leave the drawing of that layer to the caller.
 */
import type { Translator } from '@qelvo/i18n';
import type { PlaybackCapabilities } from '@qelvo/playback';
import { TvIcon } from '@qelvo/shell';
import type { ReactNode } from 'react';
import { ControlButton } from './ControlButton';
import type { LayerName, PlayerLayers } from './useLayers';
import type { LiveRecording } from './useLiveRecording';

interface UtilityButtonsProps {
  readonly isLive: boolean;
  readonly hasSiblings: boolean;
  /**
   * A capability that is off removes its button, so the panel can't be opened from here.
   */
  readonly capabilities: PlaybackCapabilities;
  readonly recording: LiveRecording | null;
  /** The title of the current programme, or empty when the guide has none. */
  readonly programTitle: string;
  /**
   * False while the controls are hidden or a layer is open, since `PlayerScreen` passes its
   * `isRowVisible`.
   */
  readonly isFocusable: boolean;
  readonly onOpen: PlayerLayers['open'];
  readonly t: Translator;
}

const quickClass = 'app-playback__control-quick';

/** The small buttons in the corner. One records the channel, the others open a panel or a list. */
export function UtilityButtons(props: UtilityButtonsProps) {
  const { isLive, hasSiblings, capabilities, recording, programTitle, isFocusable, onOpen, t } = props;

  // Hands over the pressed button along with the name, so that the focus can return to it when the
  // layer closes. The guide's test expects this: after Escape the focus is on "EPG" again.
  const renderOpener = (name: LayerName, label: string, sign: ReactNode) => (
    <ControlButton
      className={quickClass}
      label={label}
      isFocusable={isFocusable}
      onPress={(button) => onOpen(name, button)}
    >
      {sign}
    </ControlButton>
  );

  return (
    <>
      {recording && (
        <ControlButton
          className={recording.isRecording ? `${quickClass} app-playback__record-button--active` : quickClass}
          label={t(
            recording.isRecording ? 'desktop.recording.action.stop' : 'desktop.recording.action.start',
          )}
          isFocusable={isFocusable}
          isPressed={recording.isRecording}
          isBusy={recording.isBusy}
          onPress={() => void recording.toggle(programTitle)}
        >
          <span className="app-playback__record-glyph" />
        </ControlButton>
      )}
      {hasSiblings && renderOpener('siblings', t('tv.browse.categories'), <TvIcon name="list" />)}
      {isLive && renderOpener('epg', t('tv.playback.action.openEpg'), 'EPG')}
      {capabilities.subtitles &&
        renderOpener('subtitles', t('tv.playback.section.subtitles'), <TvIcon name="speech" />)}
      {capabilities.audioTrackSwitch &&
        renderOpener('audio', t('tv.playback.section.audio'), <TvIcon name="notes" />)}
    </>
  );
}
