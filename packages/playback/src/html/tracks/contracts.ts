import type { PlaybackAdapter } from '../../contracts';

/** Lists and selects the tracks of one playback. Don't use it after that playback has ended. */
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
