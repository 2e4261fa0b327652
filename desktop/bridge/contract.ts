/**
 * The calls and events between the interface, which runs in a page, and the host, which is the app's main
 * process.
 */

/** The page gets the base URL of the app's own proxy in a start argument that begins with this text. */
export const proxyArgumentPrefix = '--qelvo-proxy-base=';

/** The page finds the bridge in the `window` property of this name. */
export const bridgeGlobalName = 'qelvoDesktop';

/** The functions of `DesktopBridge` that send a request to the host and return its answer. */
export const bridgeOperations = [
  'mpvAvailable',
  'mpvOpen',
  'mpvClose',
  'mpvCommand',
  'mpvSetSurface',
  'recordingStart',
  'recordingStop',
  'downloadsSnapshot',
  'downloadsEnqueue',
  'downloadsPause',
  'downloadsResume',
  'downloadsDelete',
  'downloadsReveal',
  'downloadsChooseFolder',
  'downloadsResetFolder',
  'downloadsOpenFolder',
  'downloadsUpdatePlaybackProgress',
  'downloadsSetPlaybackActive',
  'openExternal',
  'windowControl',
  'm3uChooseFile',
  'm3uDelete',
  'm3uReconcile',
] as const;

export type BridgeOperation = (typeof bridgeOperations)[number];

/** Returns the name of the channel on which the page sends its requests for `operation`. */
export const bridgeChannel = (operation: BridgeOperation) => `qelvo:${operation}`;

/** The channels on which the host pushes values to pages. */
export const mpvEventChannel = 'qelvo:mpv-event';
export const downloadsChangedChannel = 'qelvo:downloads-changed';

// Native player

export interface SurfaceBounds {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
  readonly scaleFactor: number;
}

/** Exactly one of `url` and `downloadTaskId` names what to play. */
export interface NativePlayerOpenRequest {
  /** New for each opening. The player's other calls and its events contain this id. */
  readonly sessionId: string;
  /** Stays the same when a lost connection is opened again. Calls about recordings contain this id. */
  readonly playbackSessionId: string;
  /** True for every stream of a channel, even for a past programme. Only these streams can be recorded. */
  readonly isLive: boolean;
  /** True for what a channel broadcasts now: this stream has no end. False for a past programme. */
  readonly isOnAir?: boolean;
  readonly title: string;
  readonly url?: string;
  readonly downloadTaskId?: string;
  readonly subtitleUrl?: string | null;
  readonly resumePosition: number;
  readonly bounds: SurfaceBounds;
}

export type NativePlayerTrackKind = 'audio' | 'subtitle' | 'video';

export type NativePlayerCommand =
  | { readonly action: 'play' }
  | { readonly action: 'pause' }
  | { readonly action: 'toggle' }
  | { readonly action: 'seek-relative'; readonly seconds: number }
  | { readonly action: 'set-volume'; readonly volume: number }
  | { readonly action: 'raise-subtitles'; readonly isRaised: boolean }
  | { readonly action: 'set-track'; readonly kind: NativePlayerTrackKind; readonly trackId: string | null };

export interface NativePlayerCommandRequest {
  readonly sessionId: string;
  readonly command: NativePlayerCommand;
}

export interface NativePlayerSurfaceRequest {
  readonly sessionId: string;
  readonly bounds: SurfaceBounds;
  readonly visible: boolean;
}

export type NativePlayerAnswer = { readonly ok: true } | { readonly ok: false; readonly error: string };

export interface NativePlayerTrack {
  readonly id: string;
  readonly kind: NativePlayerTrackKind;
  readonly title: string | null;
  readonly language: string | null;
  readonly codec: string | null;
  readonly selected: boolean;
  readonly external: boolean;
}

export type NativePlayerEvent = { readonly sessionId: string } & (
  | { readonly type: 'loading' }
  | { readonly type: 'playing' }
  | { readonly type: 'paused' }
  | { readonly type: 'close-request' }
  | { readonly type: 'buffering'; readonly active: boolean }
  | { readonly type: 'progress'; readonly currentTime: number; readonly duration: number | null }
  | { readonly type: 'tracks'; readonly tracks: readonly NativePlayerTrack[] }
  | {
      readonly type: 'ended';
      readonly reason: 'eof' | 'stopped' | 'error';
      /** True if the provider has refused the stream, probably because all of the account's connections are in use. */
      readonly isRefused?: boolean;
    }
  /** Always comes just before an `ended` event with the reason "error". */
  | { readonly type: 'error'; readonly message: string }
);

// Downloads and recordings

export type DownloadErrorCode =
  | 'invalid-input'
  | 'unsupported-format'
  | 'secure-storage-unavailable'
  | 'http'
  | 'network'
  | 'disk-full'
  | 'destination-unavailable'
  | 'missing-file'
  | 'file-operation'
  | 'recording-unavailable'
  | 'recording-failed'
  /** The recorded part was saved and can be watched, so the task's status is "completed". */
  | 'recording-incomplete';

export type DownloadStatus = 'queued' | 'downloading' | 'recording' | 'paused' | 'completed' | 'failed';
export type DownloadPauseReason = 'user' | 'playback';

export interface DownloadTask {
  readonly id: string;
  readonly referenceId: string;
  readonly providerId: string;
  readonly mediaKind: 'movie' | 'episode' | 'recording';
  readonly title: string;
  readonly subtitle: string | null;
  readonly imageUrl: string | null;
  readonly status: DownloadStatus;
  readonly pauseReason: DownloadPauseReason | null;
  readonly downloadedBytes: number;
  readonly totalBytes: number | null;
  /** From 0 to 1, or null while the size is unknown. */
  readonly progress: number | null;
  readonly fileName: string | null;
  readonly errorCode: DownloadErrorCode | null;
  readonly createdAt: string;
  readonly updatedAt: string;
  readonly playbackPosition: number;
  readonly playbackDuration: number | null;
  readonly recordingSessionId: string | null;
}

export interface DownloadsSnapshot {
  readonly tasks: readonly DownloadTask[];
  readonly settings: { readonly folderName: string; readonly isDefault: boolean };
  readonly suspensionReason: 'playback' | null;
}

export interface DownloadEnqueueRequest {
  readonly referenceId: string;
  readonly providerId: string;
  readonly mediaKind: 'movie' | 'episode';
  readonly title: string;
  readonly subtitle?: string | null;
  readonly imageUrl?: string | null;
  readonly sourceUrl: string;
}

export interface RecordingStartRequest {
  readonly playbackSessionId: string;
  readonly referenceId: string;
  readonly providerId: string;
  readonly programTitle?: string | null;
  readonly channelTitle: string;
  readonly imageUrl?: string | null;
}

export type DownloadFailure = { readonly ok: false; readonly errorCode: DownloadErrorCode };
export type DownloadTaskAnswer = { readonly ok: true; readonly task: DownloadTask } | DownloadFailure;
export type DownloadsSnapshotAnswer =
  { readonly ok: true; readonly snapshot: DownloadsSnapshot } | DownloadFailure;
export type RecordingStopAnswer =
  | { readonly ok: true; readonly task: DownloadTask }
  | { readonly ok: false; readonly task?: DownloadTask; readonly errorCode: DownloadErrorCode };

export interface DownloadPlaybackProgress {
  readonly taskId: string;
  readonly currentTime: number;
  readonly duration: number | null;
}

// M3U files that the user has imported

export type ManagedM3uErrorCode =
  | 'unsupported-file'
  | 'invalid-playlist'
  | 'file-too-large'
  | 'invalid-encoding'
  | 'no-supported-streams'
  | 'file-unavailable'
  | 'file-operation';

export interface ManagedM3uSource {
  readonly sourceId: string;
  readonly displayName: string;
  readonly providerUrl: string;
}

export type ManagedM3uChoice =
  | { readonly ok: true; readonly source: ManagedM3uSource }
  | { readonly ok: true; readonly canceled: true }
  | { readonly ok: false; readonly errorCode: ManagedM3uErrorCode };

export type WindowControlAction = 'minimize' | 'toggle-maximize' | 'close';

/** What the page finds under `window.qelvoDesktop`. */
export interface DesktopBridge {
  /** The host's operating system: "darwin", "win32", "linux". */
  readonly platform: string;
  /**
   * Returns a URL that loads `rawUrl` through the app's own proxy. A text that isn't an http(s) URL comes
   * back unchanged.
   */
  proxyUrl(rawUrl: string): string;

  mpvAvailable(): Promise<boolean>;
  mpvOpen(input: NativePlayerOpenRequest): Promise<NativePlayerAnswer>;
  mpvClose(sessionId: string): Promise<NativePlayerAnswer>;
  mpvCommand(input: NativePlayerCommandRequest): Promise<NativePlayerAnswer>;
  mpvSetSurface(input: NativePlayerSurfaceRequest): Promise<NativePlayerAnswer>;
  recordingStart(input: RecordingStartRequest): Promise<DownloadTaskAnswer>;
  recordingStop(playbackSessionId: string): Promise<RecordingStopAnswer>;
  onMpvEvent(listener: (event: NativePlayerEvent) => void): () => void;

  downloadsSnapshot(): Promise<DownloadsSnapshot>;
  downloadsEnqueue(input: DownloadEnqueueRequest): Promise<DownloadTaskAnswer>;
  downloadsPause(taskId: string): Promise<DownloadTaskAnswer>;
  downloadsResume(taskId: string): Promise<DownloadTaskAnswer>;
  downloadsDelete(taskId: string): Promise<DownloadsSnapshotAnswer>;
  downloadsReveal(taskId: string): Promise<DownloadTaskAnswer>;
  downloadsChooseFolder(): Promise<DownloadsSnapshotAnswer>;
  downloadsResetFolder(): Promise<DownloadsSnapshotAnswer>;
  downloadsOpenFolder(): Promise<DownloadsSnapshotAnswer>;
  downloadsUpdatePlaybackProgress(input: DownloadPlaybackProgress): Promise<DownloadTaskAnswer>;
  downloadsSetPlaybackActive(active: boolean): Promise<boolean>;
  onDownloadsChanged(listener: (snapshot: DownloadsSnapshot) => void): () => void;

  openExternal(rawUrl: string): Promise<boolean>;
  windowControl(action: WindowControlAction): Promise<boolean>;

  m3uChooseFile(): Promise<ManagedM3uChoice>;
  m3uDelete(sourceId: string): Promise<boolean>;
  m3uReconcile(retainedSourceIds: readonly string[]): Promise<boolean>;
}

declare global {
  interface Window {
    /** Undefined when the interface runs outside the desktop application. */
    readonly qelvoDesktop?: DesktopBridge;
  }
}
