import type { PlaybackAdapter } from '../contracts';
import type { Mount } from './mount';

/** The tracks of one mount. They end with `mount.signal`. */
export interface MountTracks
  extends Pick<
    PlaybackAdapter,
    | 'getSubtitleTracks'
    | 'ensureSubtitleTracks'
    | 'setSubtitleTrack'
    | 'getAudioTracks'
    | 'setAudioTrack'
    | 'getVideoTracks'
    | 'setVideoTrack'
  > {
  /** The engine starts when this has resolved; the element has no source until then. Never rejects. */
  readonly probed: Promise<void>;
}

/** What an adapter answers while nothing is mounted. */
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

/** Made once for an adapter, so that what it has found can outlast a mount. It offers no tracks yet. */
export const createTrackSource = (): ((mount: Mount) => MountTracks) => () => noTracks;
