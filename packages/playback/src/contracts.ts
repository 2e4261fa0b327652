import type { ContentType, SavedReference } from '@qelvo/library';

/** What to play, and where in the app the playback was started. */
export interface PlaybackIntent {
  /** The location hash when playback was asked for. */
  readonly originRoute: string;
  readonly originType: 'browse' | 'detail' | 'player' | 'downloads';
  readonly providerId: string;
  readonly playlistId: string | null;
  readonly assetId: string;
  readonly episodeId: string | null;
  readonly reference: SavedReference;
  readonly downloadTaskId?: string;
}

export interface PlaybackSession {
  readonly id: string;
  readonly providerId: string;
  readonly routeType: ContentType;
  readonly kind: 'asset' | 'episode';
  readonly title: string;
  readonly subtitle: string | null;
  readonly imageUrl: string | null;
  /** The stream's URL. For a finished download, it is "qelvo-download:" and the task's id. */
  readonly streamUrl: string;
  readonly subtitleUrl?: string;
  readonly isLive: boolean;
  /** The position at which to start, in whole seconds. */
  readonly resumePosition: number;
  readonly startedAt: string;
  readonly sourceReference: SavedReference;
  readonly intent?: PlaybackIntent;
}

/** A key that is different for each session, even for two sessions of the same item. */
export const resolvePlaybackSessionKey = (session: Pick<PlaybackSession, 'startedAt' | 'id'>) =>
  `${session.startedAt}|${session.id}`;

/** Times in seconds. */
export interface PlaybackProgressSnapshot {
  readonly currentTime: number;
  readonly duration: number | null;
  readonly completed?: boolean;
  readonly updatedAt?: string;
}

/**
 * "refused": the provider probably still counts the viewer of the last stream. Then `play` may help a moment
 * later.
 */
export type PlaybackStatus = 'loading' | 'playing' | 'paused' | 'error' | 'refused';
export type PlaybackPresentation = 'surface' | 'video';

export interface PlaybackCapabilities {
  readonly subtitles: boolean;
  readonly audioTrackSwitch: boolean;
  readonly videoTrackSwitch: boolean;
  readonly fullscreen: boolean;
  readonly volumeControl?: boolean;
}

export interface PlaybackTrack {
  readonly id: string;
  readonly label: string;
  readonly language: string | null;
  readonly kind: 'subtitle' | 'audio' | 'video';
  readonly enabled: boolean;
  readonly selectable: boolean;
  readonly status: 'ready' | 'unavailable';
}

export interface PlaybackMountInput {
  readonly session: PlaybackSession;
  readonly host: { readonly video: HTMLVideoElement | null; readonly surface: HTMLElement | null };
  onStatusChange(status: PlaybackStatus): void;
  onProgress(snapshot: PlaybackProgressSnapshot): void;
  onSubtitleChange?(html: string | null): void;
  onTracksChange?(): void;
}

/**
 * An engine that plays one session after the other. Each playback begins with `mount` and ends with
 * `unmount`.
 */
export interface PlaybackAdapter {
  readonly id: string;
  readonly label: string;
  getCapabilities(): PlaybackCapabilities;
  getPresentation(): PlaybackPresentation;
  mount(input: PlaybackMountInput): void;
  unmount(): void;
  play(): Promise<void>;
  pause(): void;
  toggle(): Promise<void>;
  seekBy(seconds: number): void;
  /**
   * Moves the subtitles above the controls, or back down. Only a player that draws the subtitles into the
   * video has this function.
   */
  raiseSubtitles?(isRaised: boolean): void;
  getVolume?(): number;
  setVolume?(volume: number): boolean;
  getProgressSnapshot(): PlaybackProgressSnapshot;
  getSubtitleTracks(): PlaybackTrack[];
  ensureSubtitleTracks(): Promise<PlaybackTrack[]>;
  setSubtitleTrack(trackId: string | null): boolean;
  getAudioTracks(): PlaybackTrack[];
  setAudioTrack(trackId: string): boolean;
  getVideoTracks(): PlaybackTrack[];
  setVideoTrack(trackId: string): boolean;
}

/** An event of `window`. It is sent when the native player asks the page to close the playback. */
export const nativePlayerCloseEvent = 'qelvo:desktop-native-player-close';
