import type { PlaybackAdapter } from '../../contracts';

/** The tracks of one mount, until `mount.signal` is aborted. */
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
