import { isPlaybackTrackSelectable, type PlaybackTrack } from '@qelvo/playback';
import { Spinner, useLoaded } from '@qelvo/shell';
import { useState } from 'react';
import type { LayerProps } from '../useLayers';
import type { Playback } from '../usePlayback';
import { QuickPanel, type QuickPanelOption } from './QuickPanel';

interface TrackPanelProps extends LayerProps {
  readonly playback: Playback;
}

const listTrackOptions = (
  tracks: readonly PlaybackTrack[],
  select: (trackId: string) => void,
  whyNot = 'Unavailable',
): QuickPanelOption[] =>
  tracks.map((track) => ({
    id: `${track.kind}:${track.id}`,
    label: track.label,
    isChecked: track.enabled,
    whyNot: isPlaybackTrackSelectable(track) ? null : whyNot,
    choose: () => select(track.id),
  }));

export function SubtitlePanel({ playback, ...layer }: TrackPanelProps) {
  const { t } = layer;
  const { subtitleTracks, selectSubtitleTrack, probeSubtitles } = playback.tracks;
  // `probeSubtitles` is a new function at each render, and `useLoaded` calls every new function. The state
  // keeps the first one, so that the engine is asked only once.
  const [probe] = useState(() => probeSubtitles);
  const isProbing = useLoaded(probe, '[playback] subtitles not found').status === 'loading';

  function select(trackId: string | null) {
    selectSubtitleTrack(trackId);
    playback.keepPlaying();
  }

  const off: QuickPanelOption = {
    id: 'subtitle:off',
    label: t('tv.playback.action.subtitlesOff'),
    isChecked: !subtitleTracks.some(({ enabled }) => enabled),
    whyNot: null,
    choose: () => select(null),
  };
  const options = [off, ...listTrackOptions(subtitleTracks, select, isProbing ? 'Loading' : undefined)];
  return (
    <QuickPanel {...layer} title={t('tv.playback.section.subtitles')} options={options}>
      {isProbing && (
        <div className="app-playback__quick-panel-status" role="status" aria-label="Loading subtitles">
          <Spinner size={24} />
        </div>
      )}
    </QuickPanel>
  );
}

export function AudioPanel({ playback, ...layer }: TrackPanelProps) {
  const { t } = layer;
  const { audioTracks, selectAudioTrack } = playback.tracks;
  const options = listTrackOptions(audioTracks, selectAudioTrack);
  if (!audioTracks.some(isPlaybackTrackSelectable)) {
    const label = t('tv.playback.action.defaultTrack');
    options.unshift({ id: 'audio:default', label, isChecked: true, whyNot: null });
  }
  return <QuickPanel {...layer} title={t('tv.playback.section.audio')} options={options} />;
}
