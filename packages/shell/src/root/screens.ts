import type { Locale, Translator } from '@qelvo/i18n';
import type { ContentType } from '@qelvo/library';
import type { PlaybackAdapter, PlaybackProgressSnapshot, PlaybackSession } from '@qelvo/playback';
import type { ComponentType } from 'react';
import type { AppRoute, AppRouteType, DesktopM3uFilesClient, PlayReference } from '../contracts';
import type { AppSpatialNavigationController } from '../focus/controller';
import type { TimingProfile } from '../focus/timingProfile';
import type { ViewMode } from '../header/headerActions';
import type { ScreenLoader } from './screenLoader';

/** Opens a screen by its name, such as "movies", or opens a complete `AppRoute`. */
export type Navigate = (next: AppRouteType | AppRoute) => void;
export type BrowseRouteType = 'live' | 'movies' | 'series';

/** The properties of the browse screen, which shows Live TV, Movies, Series and Favorites. */
export interface RemoteCatalogRouteProps {
  readonly routeType: ContentType;
  readonly locale: Locale;
  readonly t: Translator;
  /** When this number changes, the history and the favourites must be read again. */
  readonly userStateRevision: number;
  readonly activePlaybackReferenceId: string | null;
  readonly timingProfile: TimingProfile;
  readonly viewMode: ViewMode;
  readonly editMode: boolean;
  readonly playlistSearchQuery: string;
  readonly onNavigate: Navigate;
  /** Called with the route of what is shown if the current route names something that can't be opened. */
  readonly onCorrectRoute: (route: AppRoute) => void;
  readonly onNavigateProviders: () => void;
  readonly onPlayReference: PlayReference;
  readonly onBatchSelectionChange: (playlistIds: readonly string[]) => void;
  readonly onRequestEditPlaylist: (playlistId: string) => void;

  readonly favoritesHub?: boolean;
  /** The favourite playlist that was opened last, which Favorites selects again on return. */
  readonly lastFavoriteId?: string | null;
  readonly onOpenPlaylistRoute?: (route: BrowseRouteType, playlistId: string) => void;

  /** The playlist that the route names. The other `initial` fields come from the route too. */
  readonly initialPlaylistId?: string | null;
  readonly initialItemId?: string | null;
  readonly initialPlayerIntent?: boolean;
  readonly initialEpisodesView?: boolean;
  readonly initialSeasonNumber?: number | null;
  /** True if the route names only the item, without its playlist. */
  readonly isDirectDetailRoute?: boolean;
  readonly onOpenedPlaylistChange?: (playlistId: string | null) => void;

  readonly isFullEpgMode?: boolean;
  readonly onSetFullEpgMode?: (on: boolean) => void;
}

export interface SavedRouteProps {
  readonly kind: 'history';
  readonly t: Translator;
  readonly userStateRevision: number;
  readonly onNavigateRoute: Navigate;
  readonly onPlayReference: PlayReference;
  /** Called after the history was cleared, so that the sidebar counts it again. */
  readonly onHistoryCleared: () => void;
}

export interface SearchRouteProps {
  readonly query: string;
  readonly t: Translator;
  readonly onNavigate: Navigate;
}

export interface DownloadsRouteProps {
  readonly t: Translator;
  readonly locale: Locale;
}

export interface ProvidersRouteProps {
  readonly locale: Locale;
  readonly t: Translator;
  readonly desktopM3uFiles: DesktopM3uFilesClient;
}

export interface SettingsRouteProps {
  readonly t: Translator;
  readonly onNavigateProviders: () => void;
  readonly onDeleteAllFavorites: () => void;
  readonly isDeletingFavorites: boolean;
  readonly deleteFavoritesError: string | null;
}

export interface PlaybackOverlayProps {
  readonly session: PlaybackSession;
  readonly routeLabel: string;
  readonly bridgeId: string;
  readonly t: Translator;
  readonly playbackAdapter: PlaybackAdapter;
  readonly spatialNavigation: AppSpatialNavigationController;
  readonly onClose: () => void;
  readonly onProgress: (snapshot: PlaybackProgressSnapshot, sessionKey: string) => void;
  readonly onPlayReference: PlayReference;
}

/**
 * The screens that `AppShell` shows. It gets them as a property, because their code is in another package.
 */
export interface ShellScreens {
  readonly remoteCatalog: ScreenLoader<RemoteCatalogRouteProps>;
  readonly saved: ScreenLoader<SavedRouteProps>;
  readonly search: ScreenLoader<SearchRouteProps>;
  readonly downloads: ScreenLoader<DownloadsRouteProps>;
  readonly providers: ScreenLoader<ProvidersRouteProps>;
  readonly SettingsRoute: ComponentType<SettingsRouteProps>;
  readonly PlaybackOverlay: ComponentType<PlaybackOverlayProps>;
}
