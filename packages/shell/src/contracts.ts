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

/** The name of a screen. History is shown as the home page, and the page of a film or series in Movies or Series. */
export type ScreenName = Exclude<AppRouteType, 'home' | 'movie-detail' | 'series-detail'>;

/**
 * The route that is stored in the location hash. A field that is absent, null, an empty text or false counts
 * as not set.
 */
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

/** The desktop app's operations on downloads and recordings. In a normal browser, all of them fail. */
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

/** The desktop app's operations on M3U files. The app copies each file that a person chooses. */
export interface DesktopM3uFilesClient {
  readonly chooseFile: DesktopBridge['m3uChooseFile'];
  readonly deleteSource: DesktopBridge['m3uDelete'];
  readonly reconcile: DesktopBridge['m3uReconcile'];
}

/** Starts a playback. `intent` names the screen where it was started, by default the current screen. */
export type PlayReference = (reference: SavedReference, intent?: PlaybackIntent) => void;

export type ToastTone = 'success' | 'error' | 'info';

export interface AppToastRequest {
  readonly message: string;
  readonly tone?: ToastTone;
  /** How long the toast is shown: 600 to 10000 ms, or 1800 ms when absent. */
  readonly durationMs?: number;
  /** If a toast with the same key is already shown, it is updated, and no second toast appears. */
  readonly key?: string;
  readonly persistent?: boolean;
  /** From 0 to 1. The toast shows it as a percentage. */
  readonly progress?: number;
}

export interface ParentalControlState {
  readonly enabled: boolean;
  readonly pinHash: string | null;
  /** The time of the last change, in milliseconds since 1970, or 0 if there was none. */
  readonly updatedAt: number;
}

/** The action that has changed the playlists or the item counts in the sidebar. */
export type ReloadPlaylistsSource =
  | 'providers'
  | 'catalog'
  | 'playlist-management:delete'
  | 'playlist-management:create'
  | 'playlist-management:edit'
  | 'playlist-management:protection'
  | 'remote-catalog:batch-delete'
  | 'remote-catalog:detail-delete'
  | 'remote-catalog:favorite-copy'
  | 'settings:delete-favorites'
  | 'settings:drive-import';

/** The events that the shell and its screens send each other through the window, with their `detail`. */
export interface AppEventDetails {
  'qelvo:focus-browse-content': undefined;
  'qelvo:focus-sidebar': undefined;
  'qelvo:focus-header': undefined;
  /**
   * Sent when Back is pressed. A screen that handles Back itself, for example to close a playlist, cancels
   * the event.
   */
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

/** The CSS classes of the shell's parts. The code uses them to find these parts in the document. */
export const shellClass = {
  root: 'tv-shell',
  sidebar: 'tv-shell__sidebar',
  header: 'tv-shell__header',
  content: 'tv-shell__content',
  desktop: 'tv-shell--desktop',
  modalOverlay: 'app-shell__modal-overlay',
  providerOverlay: 'app-shell__provider-overlay',
} as const;
