import type { PlaybackAdapter, PlaybackTrack } from '@qelvo/playback';
import { useState } from 'react';
import { normalizeSinglePlaybackTrackSelection } from './selection';

/** The subtitle tracks and audio tracks of the playing video, and the functions that choose one. */
export function useTracks(playbackAdapter: PlaybackAdapter) {
  const [subtitleTracks, setSubtitleTracks] = useState<readonly PlaybackTrack[]>([]);
  const [audioTracks, setAudioTracks] = useState<readonly PlaybackTrack[]>([]);

  const showSubtitles = (tracks: readonly PlaybackTrack[], preferredTrackId: string | null = null) =>
    setSubtitleTracks(
      normalizeSinglePlaybackTrackSelection(tracks, { allowEmptySelection: true, preferredTrackId }),
    );
  const showAudio = (tracks: readonly PlaybackTrack[], preferredTrackId: string | null = null) =>
    setAudioTracks(normalizeSinglePlaybackTrackSelection(tracks, { preferredTrackId }));

  return {
    subtitleTracks,
    audioTracks,
    sync() {
      showSubtitles(playbackAdapter.getSubtitleTracks());
      showAudio(playbackAdapter.getAudioTracks());
    },
    /**
     * Asks the engine to look for subtitles, because some engines do so only when asked. If it finds none,
     * the known tracks stay.
     */
    async probeSubtitles(signal: AbortSignal) {
      const found = await playbackAdapter.ensureSubtitleTracks();
      if (!signal.aborted && found.length > 0) showSubtitles(found);
    },
    /** Null turns the subtitles off. */
    selectSubtitleTrack(trackId: string | null) {
      const isAccepted = playbackAdapter.setSubtitleTrack(trackId);
      showSubtitles(playbackAdapter.getSubtitleTracks(), isAccepted ? trackId : null);
    },
    selectAudioTrack(trackId: string) {
      const isAccepted = playbackAdapter.setAudioTrack(trackId);
      showAudio(playbackAdapter.getAudioTracks(), isAccepted ? trackId : null);
    },
  };
}
