import type { DesktopBridge } from '@qelvo/bridge';
import type { PlaybackAdapter, PlaybackTrack } from '../contracts';
import { createNativePlayback, type NativePlayback, type PlayerMemory } from './playback';

let lastClose: Promise<unknown> = Promise.resolve();

/** Resolves when the last native playback has closed its connection to the provider. */
export const waitForNativePlayerClose = () => lastClose;

/** Plays with the native player of the desktop app, which shows the video behind the page. */
export function createDesktopPlaybackAdapter(
  getBridge: () => DesktopBridge | undefined = () => window.qelvoDesktop,
): PlaybackAdapter {
  let playback: NativePlayback | null = null;
  const memory: PlayerMemory = {
    progress: { currentTime: 0, duration: null },
    volume: 100,
    areSubtitlesRaised: false,
  };
  const getTracks = (kind: PlaybackTrack['kind']) => playback?.getTracks(kind) ?? [];
  const setTrack = (kind: PlaybackTrack['kind'], trackId: string | null) =>
    playback?.setTrack(kind, trackId) ?? false;

  return {
    id: 'desktop-libmpv',
    label: 'Desktop libmpv 0.41.0',
    getCapabilities: () => ({
      subtitles: true,
      audioTrackSwitch: true,
      videoTrackSwitch: true,
      fullscreen: true,
      volumeControl: true,
    }),
    getPresentation: () => 'surface',

    mount(input) {
      const { resumePosition, sourceReference } = input.session;
      memory.progress = {
        currentTime: Math.max(resumePosition, 0),
        duration: sourceReference.playbackDuration || null,
      };
      input.onSubtitleChange?.(null);
      const bridge = getBridge();
      const { surface } = input.host;
      if (bridge && surface) playback = createNativePlayback({ input, surface, bridge, memory });
      else input.onStatusChange('error');
    },

    unmount() {
      if (playback) lastClose = playback.close();
      playback = null;
    },

    play: async () => playback?.play(),
    toggle: async () => playback?.toggle(),
    pause: () => playback?.pause(),
    seekBy(seconds) {
      if (Number.isFinite(seconds)) playback?.seekBy(seconds);
    },

    raiseSubtitles(isRaised) {
      memory.areSubtitlesRaised = isRaised;
      playback?.sendSubtitleHeight();
    },

    getVolume: () => memory.volume,
    setVolume(value) {
      if (!(value >= 0 && value <= 100)) return false;
      memory.volume = Math.round(value);
      playback?.sendVolume();
      return true;
    },

    getProgressSnapshot: () => ({ ...memory.progress }),
    getSubtitleTracks: () => getTracks('subtitle'),
    ensureSubtitleTracks: async () => getTracks('subtitle'),
    setSubtitleTrack: (trackId) => setTrack('subtitle', trackId),
    getAudioTracks: () => getTracks('audio'),
    setAudioTrack: (trackId) => setTrack('audio', trackId),
    getVideoTracks: () => getTracks('video'),
    setVideoTrack: (trackId) => setTrack('video', trackId),
  };
}
