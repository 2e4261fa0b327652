import { describeFailure, logPlaybackDebug } from '../../log';
import type { Mount } from '../mount';
import type { MountTracks } from './contracts';

/** Used while nothing is mounted, and until the code for tracks is loaded. */
export const noTracks: MountTracks = {
  probed: Promise.resolve(),
  getSubtitleTracks: () => [],
  ensureSubtitleTracks: async () => [],
  setSubtitleTrack: () => false,
  getAudioTracks: () => [],
  setAudioTrack: () => false,
  getVideoTracks: () => [],
  setVideoTrack: () => false,
};

type AttachTracks = (mount: Mount) => MountTracks;

/** Returns false when nobody needs the tracks, as in the small preview of the guide. */
const expectsTracks = ({ settings, hasTrackListener }: Mount) =>
  hasTrackListener ||
  settings.probeVodMetadata ||
  settings.enableContainerSubtitleExtraction ||
  settings.enableWebPlayerSubtitleProbe;

/**
 * Each adapter calls this function once, and not for each film. So found subtitles are still known when the
 * same film is opened again. The code that handles tracks is loaded only when it is needed.
 */
export function createTrackSource(): AttachTracks {
  let attach: AttachTracks | undefined;

  return (mount) => {
    let tracks = noTracks;
    let loading: Promise<void> | undefined;

    async function loadTracks() {
      try {
        const { createLoadedTrackSource } = await import('./mountTracks');
        attach ??= createLoadedTrackSource();
        if (!mount.signal.aborted) tracks = attach(mount);
      } catch (error) {
        logPlaybackDebug('tracks-load-failed', { reason: describeFailure(error) });
      }
    }
    function load() {
      loading ??= loadTracks();
      return loading;
    }
    function ask() {
      void load();
      return tracks;
    }

    return {
      probed: expectsTracks(mount) ? load().then(() => tracks.probed) : noTracks.probed,
      ensureSubtitleTracks: () => load().then(() => tracks.ensureSubtitleTracks()),
      getSubtitleTracks: () => ask().getSubtitleTracks(),
      setSubtitleTrack: (trackId) => ask().setSubtitleTrack(trackId),
      getAudioTracks: () => ask().getAudioTracks(),
      setAudioTrack: (trackId) => ask().setAudioTrack(trackId),
      getVideoTracks: () => ask().getVideoTracks(),
      setVideoTrack: (trackId) => ask().setVideoTrack(trackId),
    };
  };
}
