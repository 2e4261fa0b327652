/*
 * Joins the navigator, playback, focus and history writing into one object that works without
 * React components. A route opened through `navigateTo` comes back through `onNavigate`, where a
 * visit to a playlist is handed to the history writer. The writer and the screens share
 * `userStateRevision`, a number that only signals that something changed. The order of creation
 * follows the dependencies: playback needs the navigator, and focus needs the playback session.
 * The listeners gathered in `start` are attached when it is called, and its returned function
 * detaches them.
 */
import type { CatalogMaterializationService } from '@qelvo/catalog';
import { warn } from '@qelvo/common';
import type { LibraryDatabase, UserStateStore } from '@qelvo/library';
import type { PlaybackAdapter, PlaybackSession } from '@qelvo/playback';
import type { AppRoute, PlatformBridge } from '../contracts';
import { onAppEvent, sendAppEvent } from '../events';
import {
  type AppSpatialNavigationController,
  createAppSpatialNavigationController,
} from '../focus/controller';
import { createFocusAreas } from '../focus/focusAreas';
import { bindDesktopShortcuts, bindShellKeys } from '../keys/shellKeys';
import { watchKeyReleases } from '../modal/activationGate';
import { bindPointerRules } from '../pointer/pointerRules';
import { createNavigator, type Navigator } from '../routing/navigator';
import { buildPlaylistVisitHistoryReference } from '../routing/playlistVisit';
import { ROUTE_SOURCE_FAVORITES } from '../routing/routeHash';
import { isPlaylistVisitRoute } from '../routing/routeRules';
import { createHistoryWriter } from '../session/historyWriter';
import { createShellPlayback, type PlaybackDownloads, type ShellPlayback } from '../session/playback';
import { announceStreaming, type WaitingDownloads } from '../session/streaming';
import { createStore, type Store } from '../store';

export interface ShellOptions {
  readonly bridge: Pick<PlatformBridge, 'bootstrap' | 'registerRemoteKeys' | 'requestAppExit'>;
  readonly playbackAdapter: PlaybackAdapter;
  /**
   * Playback and the streaming announcement both get this one object, so it has to satisfy both
   * interfaces.
   */
  readonly downloads: PlaybackDownloads & WaitingDownloads;
  readonly playlists: Pick<LibraryDatabase['playlists'], 'getById'>;
  readonly userState: Pick<UserStateStore, 'addHistory'>;
  /**
   * `start` passes its notice on as the app event `qelvo:reload-playlists`, which makes listeners
   * such as the sidebar counts read the library again.
   */
  readonly catalog: Pick<CatalogMaterializationService, 'onPlaylistsStored'>;
}

/** The state and the actions of the interface, without its React components. */
export interface Shell {
  readonly navigator: Navigator;
  readonly playback: ShellPlayback;
  readonly spatialNavigation: AppSpatialNavigationController;
  /** Grows when the history or the favourites have changed, so that screens read them again. */
  readonly userStateRevision: Store<number>;
  bumpUserState(): void;
  /** The browse screen calls this when it has opened a playlist, or with null when it has closed one. */
  reportOpenedPlaylist(playlistId: string | null): void;
  openFavoritePlaylist(type: 'live' | 'movies' | 'series', playlistId: string): void;
  getLastFavoriteId(): string | null;
  showProviders(): void;
  setFullEpgMode(on: boolean): void;
  /** Listens to the route, the keys and the screens, until the returned function is called. */
  start(): () => void;
}

export function createShell(options: ShellOptions): Shell {
  const { bridge } = options;
  const userStateRevision = createStore(0);
  const bumpUserState = () => userStateRevision.set(userStateRevision.get() + 1);
  const history = createHistoryWriter({
    addHistory: options.userState.addHistory,
    onChanged: bumpUserState,
  });

  // Reads the playlist first, because the history entry needs its name, type and picture. An id
  // that isn't in the library writes nothing. A failure ends in a warning here, so callers can
  // drop the promise with `void` without causing an unhandled rejection.
  async function recordVisit(playlistId: string) {
    try {
      const playlist = await options.playlists.getById(playlistId);
      if (playlist) history.write(buildPlaylistVisitHistoryReference(playlist));
    } catch (error) {
      warn('Failed to remember the visited playlist', error);
    }
  }

  const navigator = createNavigator({
    onNavigate(route: AppRoute) {
      // The navigator calls this only from `navigateTo`, so a step back in the window's history
      // isn't recorded as a new visit. Navigation doesn't wait for the record.
      if (route.playlistId && isPlaylistVisitRoute(route)) void recordVisit(route.playlistId);
    },
  });
  const playback: ShellPlayback = createShellPlayback({
    adapter: options.playbackAdapter,
    downloads: options.downloads,
    navigator,
    history,
    // The arrow function is needed because `focus` is declared further down and itself depends on
    // this playback's session. Reading `focus.restoreAfterPlayback` directly here would throw,
    // since the constant isn't initialised yet.
    onReturnToPage: () => focus.restoreAfterPlayback(),
  });
  const session: Store<PlaybackSession | null> = playback.session;
  const spatialNavigation = createAppSpatialNavigationController();
  const focus = createFocusAreas({ navigator, spatial: spatialNavigation, session });

  // Lives only in memory and stays null until `openFavoritePlaylist` is first called. Opening a
  // playlist in another way doesn't change it.
  let lastFavoriteId: string | null = null;

  return {
    navigator,
    playback,
    spatialNavigation,
    userStateRevision,
    bumpUserState,
    // The awaited playlist is cleared in the same update, whether the report names a playlist or
    // is null.
    reportOpenedPlaylist: (playlistId) =>
      navigator.update({ openedPlaylistId: playlistId, awaitedPlaylistId: null }),
    openFavoritePlaylist(type, playlistId) {
      // Set before the event and the navigation, so whatever they trigger already gets the new id
      // from `getLastFavoriteId`.
      lastFavoriteId = playlistId;
      sendAppEvent('qelvo:open-playlist', { route: type, playlistId });
      navigator.navigateTo({ type, playlistId, source: ROUTE_SOURCE_FAVORITES });
    },
    getLastFavoriteId: () => lastFavoriteId,
    showProviders: () => navigator.navigateTo('providers'),
    setFullEpgMode: (on) => navigator.update({ isFullEpgMode: on }),

    // Every call attaches a further set of listeners, so call the returned function before
    // starting again.
    start() {
      bridge.bootstrap();
      bridge.registerRemoteKeys();
      // The order matters: the first to listen for a key is the first to answer it.
      const stops = [
        announceStreaming({ session, navigator, downloads: options.downloads }),
        watchKeyReleases(),
        spatialNavigation.init(),
        navigator.start(),
        focus.start(),
        bindShellKeys({ bridge, navigator, session, focus }),
        bindDesktopShortcuts({ navigator, session }),
        bindPointerRules(),
        onAppEvent('qelvo:open-playlist', (detail) => {
          if (detail?.route && detail.playlistId) void recordVisit(detail.playlistId);
        }),
        options.catalog.onPlaylistsStored(() =>
          sendAppEvent('qelvo:reload-playlists', { source: 'catalog' }),
        ),
      ];
      return () => {
        for (const stop of stops) stop();
      };
    },
  };
}
