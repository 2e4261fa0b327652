import type { PlaybackAdapter, PlaybackMountInput, PlaybackProgressSnapshot } from '../contracts';
import { canSeekPlayback, clampPlaybackPosition } from '../progress';
import { prepareVideoElement } from './element';
import { createFallbackChain } from './fallbackChain';
import { bindMediaEvents } from './mediaEvents';
import { createMount, type Mount } from './mount';
import { type HtmlPlaybackOptions, resolveHtmlPlaybackSettings } from './options';
import { createProgressReports, createStartSnapshot, type ProgressReports } from './progressReports';
import type { MountTracks } from './tracks/contracts';
import { createTrackSource, noTracks } from './tracks/source';

interface Playback {
  readonly mount: Mount;
  readonly progress: ProgressReports;
  readonly tracks: MountTracks;
  end(): void;
}

/** Plays inside the page, on the video element that the caller gives to `mount`. */
export function createHtmlPlaybackAdapter(options: HtmlPlaybackOptions = {}): PlaybackAdapter {
  const settings = resolveHtmlPlaybackSettings(options);
  const attachTracks = createTrackSource();
  let active: Playback | null = null;
  let lastSnapshot: PlaybackProgressSnapshot = { currentTime: 0, duration: null };

  function start(input: PlaybackMountInput, video: HTMLVideoElement) {
    const { mount, end } = createMount(input, video, settings);
    const progress = createProgressReports(video, input.session, input.onProgress);
    const chain = createFallbackChain(mount, () => {
      mount.emitStatus('error');
      progress.commitProgress();
    });
    prepareVideoElement(video, input.session, settings.mutedPlayback);
    settings.configureVideoElement?.(video, input.session);
    bindMediaEvents(mount, chain, progress);
    const tracks = attachTracks(mount);
    active = { mount, progress, tracks, end };
    mount.emitStatus('loading');
    void tracks.probed.then(chain.startPlaybackWithPreferredEngine);
  }

  function unmount() {
    const playback = active;
    if (!playback) return;
    active = null;
    lastSnapshot = playback.progress.read();
    playback.progress.commitProgress();
    playback.end();
  }

  const getTracks = () => active?.tracks ?? noTracks;
  const play = async () => active?.mount.play();
  const pause = () => active?.mount.video.pause();

  return {
    id: settings.id,
    label: settings.label,
    getCapabilities: () => ({
      subtitles: true,
      audioTrackSwitch: true,
      videoTrackSwitch: true,
      fullscreen: true,
    }),
    getPresentation: () => 'video',

    mount(input) {
      unmount();
      lastSnapshot = createStartSnapshot(input.session);
      if (input.host.video) return start(input, input.host.video);
      input.onStatusChange('error');
      input.onProgress(lastSnapshot);
    },
    unmount,

    play,
    pause,
    toggle: async () => (active?.mount.video.paused ? play() : pause()),
    seekBy(seconds) {
      if (!active || !canSeekPlayback(active.mount.session) || !Number.isFinite(seconds)) return;
      const { video } = active.mount;
      video.currentTime = clampPlaybackPosition(video.duration, video.currentTime + seconds);
    },

    getProgressSnapshot: () => active?.progress.read() ?? lastSnapshot,
    getSubtitleTracks: () => getTracks().getSubtitleTracks(),
    ensureSubtitleTracks: () => getTracks().ensureSubtitleTracks(),
    setSubtitleTrack: (trackId) => getTracks().setSubtitleTrack(trackId),
    getAudioTracks: () => getTracks().getAudioTracks(),
    setAudioTrack: (trackId) => getTracks().setAudioTrack(trackId),
    getVideoTracks: () => getTracks().getVideoTracks(),
    setVideoTrack: (trackId) => getTracks().setVideoTrack(trackId),
  };
}
