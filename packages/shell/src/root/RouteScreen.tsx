import type { Locale, Translator } from '@qelvo/i18n';
import { type ReactElement, useCallback } from 'react';
import type { DesktopM3uFilesClient, ScreenName } from '../contracts';
import { defaultTimingProfile } from '../focus/timingProfile';
import type { PlaylistManagement } from '../playlists/usePlaylistManagement';
import { getRouteLabelKey } from '../routing/routeLabels';
import { useStore } from '../store';
import type { Shell } from './createShell';
import { LazyScreen } from './LazyScreen';
import type { Navigate, RemoteCatalogRouteProps, SettingsRouteProps, ShellScreens } from './screens';
import { useListSearchQuery } from './useListSearchQuery';

interface RouteScreenProps {
  readonly shell: Shell;
  readonly screens: ShellScreens;
  readonly playlists: PlaylistManagement;
  readonly desktopM3uFiles: DesktopM3uFilesClient;
  readonly favoritesCleanup: Pick<
    SettingsRouteProps,
    'onDeleteAllFavorites' | 'isDeletingFavorites' | 'deleteFavoritesError'
  >;
  readonly locale: Locale;
  readonly t: Translator;
}

/** The current screen. When the person leaves it, it is unmounted. */
export function RouteScreen(props: RouteScreenProps): ReactElement {
  const { shell, screens, locale, t } = props;
  const { navigator } = shell;
  const screen = useStore(navigator.state, (state) => state.screen);
  const searchQuery = useStore(navigator.state, (state) => state.searchQuery);
  const userStateRevision = useStore(shell.userStateRevision, (revision) => revision);
  /** Does nothing when the person has left the screen, because some screens answer a click a little later. */
  const navigateTo: Navigate = useCallback(
    (next) => {
      if (navigator.state.get().screen === screen) navigator.navigateTo(next);
    },
    [navigator, screen],
  );
  const common = { t, title: t(getRouteLabelKey(screen)) };

  switch (screen) {
    case 'favorites':
    case 'live':
    case 'movies':
    case 'series':
      return <BrowseScreen {...props} key={screen} screen={screen} userStateRevision={userStateRevision} />;
    case 'search':
      return (
        <LazyScreen
          key={screen}
          {...common}
          loader={screens.search}
          loadingMessage={t('tv.browse.loading.catalog')}
          props={{ query: searchQuery, t, onNavigate: navigateTo }}
        />
      );
    case 'downloads':
      return (
        <LazyScreen
          key={screen}
          {...common}
          loader={screens.downloads}
          loadingMessage={t('desktop.download.loading')}
          props={{ t, locale }}
        />
      );
    case 'providers':
      return (
        <LazyScreen
          key={screen}
          {...common}
          loader={screens.providers}
          loadingMessage={t('provider.detail.loading')}
          props={{ locale, t, desktopM3uFiles: props.desktopM3uFiles }}
        />
      );
    case 'settings':
      return (
        <screens.SettingsRoute
          t={t}
          onNavigateProviders={() => navigateTo({ type: 'providers', source: 'settings' })}
          {...props.favoritesCleanup}
        />
      );
    case 'history':
      return (
        <LazyScreen
          key={screen}
          {...common}
          loader={screens.saved}
          loadingMessage={t('provider.detail.loading')}
          props={{
            kind: 'history',
            t,
            userStateRevision,
            onNavigateRoute: navigateTo,
            onPlayReference: shell.playback.open,
            onHistoryCleared: shell.bumpUserState,
          }}
        />
      );
  }
}

const contentTypes = { favorites: 'live', live: 'live', movies: 'movie', series: 'serie' } as const;

interface BrowseScreenProps extends RouteScreenProps {
  readonly screen: ScreenName & keyof typeof contentTypes;
  readonly userStateRevision: number;
}

function BrowseScreen(props: BrowseScreenProps) {
  const { shell, screen, playlists, t } = props;
  const { navigator, playback } = shell;
  // Reads only the fields that it needs. Otherwise each move of the focus would draw a long list again.
  const route = useStore(navigator.state, (state) => state.route);
  const isFullEpgMode = useStore(navigator.state, (state) => state.isFullEpgMode);
  const activeReferenceId = useStore(playback.session, (session) => session?.sourceReference.id ?? null);
  const playlistSearchQuery = useListSearchQuery(navigator.state);

  const shared: RemoteCatalogRouteProps = {
    routeType: contentTypes[screen],
    locale: props.locale,
    t,
    userStateRevision: props.userStateRevision,
    activePlaybackReferenceId: activeReferenceId,
    timingProfile: defaultTimingProfile,
    viewMode: playlists.viewMode,
    editMode: playlists.editMode,
    playlistSearchQuery,
    onNavigate: navigator.navigateTo,
    onCorrectRoute: navigator.correctRoute,
    onNavigateProviders: shell.showProviders,
    onPlayReference: playback.open,
    onBatchSelectionChange: playlists.setSelectedBatchPlaylistIds,
    onRequestEditPlaylist: playlists.requestEditById,
  };
  const own: Partial<RemoteCatalogRouteProps> =
    screen === 'favorites'
      ? {
          favoritesHub: true,
          lastFavoriteId: shell.getLastFavoriteId(),
          onOpenPlaylistRoute: shell.openFavoritePlaylist,
        }
      : {
          initialPlaylistId: route.playlistId ?? null,
          initialItemId: route.assetId ?? null,
          initialPlayerIntent: route.isPlayer === true,
          initialEpisodesView: route.isEpisodes === true,
          initialSeasonNumber: route.seasonNumber ?? null,
          isDirectDetailRoute: route.type === 'movie-detail' || route.type === 'series-detail',
          onOpenedPlaylistChange: shell.reportOpenedPlaylist,
          isFullEpgMode,
          onSetFullEpgMode: shell.setFullEpgMode,
        };

  return (
    <LazyScreen
      loader={props.screens.remoteCatalog}
      t={t}
      title={t(getRouteLabelKey(screen))}
      loadingMessage={t(screen === 'favorites' ? 'provider.detail.loading' : 'tv.browse.loading.catalog')}
      props={{ ...shared, ...own }}
    />
  );
}
