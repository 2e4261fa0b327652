import type { DesktopBridge } from '@qelvo/bridge';
import type { Playlist, SavedReference } from '@qelvo/library';
import type { PlaybackIntent } from '@qelvo/playback';

export const routeOrder = [
  'home',
  'live',
  'movies',
  'series',
  'downloads',
  'history',
  'favorites',
  'search',
  'providers',
  'settings',
  'movie-detail',
  'series-detail',
] as const;
export type AppRouteType = (typeof routeOrder)[number];

/** The parsed location hash. An absent field, an empty text and false mean the same. */
export interface AppRoute {
  readonly type: AppRouteType;
  readonly playlistId?: string | null;
  readonly assetId?: string | null;
  readonly isPlayer?: boolean;
  readonly isEpgView?: boolean;
  readonly isEpisodes?: boolean;
  readonly seasonNumber?: number | null;
  readonly isTrailer?: boolean;
  readonly trailerId?: string | null;
  readonly source?: string | null;
  readonly query?: string | null;
  readonly panel?: 'drive' | null;
}

export interface PlatformBridge {
  readonly id: 'desktop';
  readonly capabilities: {
    readonly presentation: 'desktop' | 'tv';
    readonly primaryInput: 'pointer' | 'remote';
    readonly persistentSidebar: boolean;
    readonly naturalTabOrder: boolean;
  };
  bootstrap(): void;
  registerRemoteKeys(): void;
  requestAppExit(): void;
}

/** The host's downloads and recordings. Every operation fails where there is no host. */
export interface DesktopDownloadsClient {
  readonly getSnapshot: DesktopBridge['downloadsSnapshot'];
  readonly enqueue: DesktopBridge['downloadsEnqueue'];
  readonly startRecording: DesktopBridge['recordingStart'];
  readonly stopRecording: DesktopBridge['recordingStop'];
  readonly pause: DesktopBridge['downloadsPause'];
  readonly resume: DesktopBridge['downloadsResume'];
  readonly deleteTask: DesktopBridge['downloadsDelete'];
  readonly reveal: DesktopBridge['downloadsReveal'];
  readonly chooseFolder: DesktopBridge['downloadsChooseFolder'];
  readonly resetFolder: DesktopBridge['downloadsResetFolder'];
  readonly openFolder: DesktopBridge['downloadsOpenFolder'];
  readonly updatePlaybackProgress: DesktopBridge['downloadsUpdatePlaybackProgress'];
  readonly setPlaybackActive: DesktopBridge['downloadsSetPlaybackActive'];
  readonly subscribe: DesktopBridge['onDownloadsChanged'];
}

/** The playlists that the host keeps as files. */
export interface DesktopM3uFilesClient {
  readonly chooseFile: DesktopBridge['m3uChooseFile'];
  readonly deleteSource: DesktopBridge['m3uDelete'];
  readonly reconcile: DesktopBridge['m3uReconcile'];
}

/** Starts a playback. Without an intent, the shell works out on which screen the playback was started. */
export type PlayReference = (reference: SavedReference, intent?: PlaybackIntent) => void;

export type ToastTone = 'success' | 'error' | 'info';

export interface AppToastRequest {
  readonly message: string;
  readonly tone?: ToastTone;
  /** 600 to 10000 ms; 1800 when absent. */
  readonly durationMs?: number;
  /** Updates the shown toast of the same key in place. */
  readonly key?: string;
  readonly persistent?: boolean;
  /** 0 to 1. */
  readonly progress?: number;
}

export interface ParentalControlState {
  readonly enabled: boolean;
  readonly pinHash: string | null;
  /** Milliseconds since the epoch; 0 when nothing was ever set. */
  readonly updatedAt: number;
}

/** What has changed the playlists, or the numbers that the sidebar shows. */
export type ReloadPlaylistsSource =
  | 'providers'
  | 'playlist-management:delete'
  | 'playlist-management:create'
  | 'playlist-management:edit'
  | 'playlist-management:protection'
  | 'remote-catalog:batch-delete'
  | 'remote-catalog:detail-delete'
  | 'remote-catalog:favorite-copy'
  | 'settings:delete-favorites'
  | 'settings:drive-import';

/** Every event that travels on the window between the shell and its screens, with its detail. */
export interface AppEventDetails {
  'qelvo:focus-browse-content': undefined;
  'qelvo:focus-sidebar': undefined;
  'qelvo:focus-header': undefined;
  /** A listener that has something to close cancels the event, so that Back does nothing else. */
  'qelvo:content-back-request': undefined;
  'qelvo:epg-close-request': undefined;
  'qelvo:open-playlist': { readonly route: 'live' | 'movies' | 'series'; readonly playlistId: string };
  'qelvo:edit-playlist-request': { readonly playlistId: string };
  'qelvo:create-favorite-playlist': undefined;
  'qelvo:playlist-created': Playlist;
  'qelvo:reload-playlists': { readonly source: ReloadPlaylistsSource };
  'qelvo:reload-providers': { readonly source: 'settings:drive-import' };
  'qelvo:history-clear-request': undefined;
  'qelvo:detail-batch-state': { readonly active: boolean; readonly selectionCount: number };
  'qelvo:toggle-detail-batch-edit-mode': undefined;
  'qelvo:detail-batch-add-to-favorites': undefined;
  'qelvo:detail-batch-delete-request': undefined;
  'qelvo:open-detail-sort-modal': undefined;
  'qelvo:open-detail-refresh-confirm': undefined;
  'qelvo:enter-detail-item-sort-mode': undefined;
  'qelvo:enter-sort-mode': undefined;
  'qelvo:playback-sheet-state': { readonly open: boolean };
  'qelvo:playback-interaction': { readonly preserveFocus?: boolean } | undefined;
  'qelvo:desktop-native-player-close': undefined;
  'qelvo:parental-control-state-changed': ParentalControlState;
  'qelvo:toast': AppToastRequest;
  'qelvo:spinner': { readonly id: string; readonly active: boolean; readonly message?: string };
}
export type AppEventName = keyof AppEventDetails;

/** Class names that code looks up in the document. */
export const shellClass = {
  root: 'tv-shell',
  sidebar: 'tv-shell__sidebar',
  header: 'tv-shell__header',
  content: 'tv-shell__content',
  desktop: 'tv-shell--desktop',
  modalOverlay: 'app-shell__modal-overlay',
  providerOverlay: 'app-shell__provider-overlay',
} as const;
