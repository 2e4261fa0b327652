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
  /** The stream is loaded only after this has resolved. Never rejects. */
  readonly probed: Promise<void>;
}
