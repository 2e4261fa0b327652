import { normalizePlaybackVolume, type PlaybackAdapter, resolvePlaybackMuteVolume } from '@qelvo/playback';
import { useRef, useState } from 'react';
import { reportQuietInteraction } from './interaction';

export interface VolumeState {
  readonly volume: number;
  setVolume(volume: number): void;
  /** Mutes, or returns to the last volume above zero. */
  toggleMute(): void;
}

/** Returns the volume and its actions, or null for a player whose volume can't be set. */
export function useVolume(playbackAdapter: PlaybackAdapter): VolumeState | null {
  const [volume, showVolume] = useState(() => normalizePlaybackVolume(playbackAdapter.getVolume?.()));
  const lastAudibleVolume = useRef(volume);

  function setVolume(requested: number) {
    const next = normalizePlaybackVolume(requested);
    if (!playbackAdapter.setVolume?.(next)) return;
    if (next > 0) lastAudibleVolume.current = next;
    showVolume(next);
    reportQuietInteraction();
  }

  if (!playbackAdapter.getCapabilities().volumeControl || !playbackAdapter.setVolume) return null;
  return {
    volume,
    setVolume,
    toggleMute: () => setVolume(resolvePlaybackMuteVolume(volume, lastAudibleVolume.current)),
  };
}
