import type { Locale, Translator } from '@qelvo/i18n';
import { useCallback } from 'react';
import type { AppRouteType, DesktopM3uFilesClient } from '../contracts';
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

/** The screen of the current route. When the route is left, its screen is unmounted. */
export function RouteScreen(props: RouteScreenProps) {
  const { shell, screens, locale, t } = props;
  const { navigator } = shell;
  const route = useStore(navigator.state, (state) => state.route);
  const searchQuery = useStore(navigator.state, (state) => state.searchQuery);
  const userStateRevision = useStore(shell.userStateRevision, (revision) => revision);
  /** Does nothing when the person has left the screen, because some screens answer a click a little later. */
  const navigateTo: Navigate = useCallback(
    (next) => {
      if (navigator.state.get().route === route) navigator.navigateTo(next);
    },
    [navigator, route],
  );
  const common = { t, title: t(getRouteLabelKey(route)) };

  switch (route) {
    case 'favorites':
    case 'live':
    case 'movies':
    case 'series':
      return <BrowseScreen {...props} key={route} route={route} userStateRevision={userStateRevision} />;
    case 'search':
      return (
        <LazyScreen
          key={route}
          {...common}
          loader={screens.search}
          loadingMessage={t('tv.browse.loading.catalog')}
          props={{ query: searchQuery, t, onNavigate: navigateTo }}
        />
      );
    case 'downloads':
      return (
        <LazyScreen
          key={route}
          {...common}
          loader={screens.downloads}
          loadingMessage={t('desktop.download.loading')}
          props={{ t, locale }}
        />
      );
    case 'providers':
      return (
        <LazyScreen
          key={route}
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
    default:
      return (
        <LazyScreen
          key={route}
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
  readonly route: AppRouteType & keyof typeof contentTypes;
  readonly userStateRevision: number;
}

function BrowseScreen(props: BrowseScreenProps) {
  const { shell, route, playlists, t } = props;
  const { navigator, playback } = shell;
  // Reads only the fields that it needs. Otherwise each move of the focus would draw a long list again.
  const address = useStore(navigator.state, (state) => state.address);
  const isFullEpgMode = useStore(navigator.state, (state) => state.isFullEpgMode);
  const activeReferenceId = useStore(playback.session, (session) => session?.sourceReference.id ?? null);
  const playlistSearchQuery = useListSearchQuery(navigator.state);

  const shared: RemoteCatalogRouteProps = {
    routeType: contentTypes[route],
    locale: props.locale,
    t,
    userStateRevision: props.userStateRevision,
    activePlaybackReferenceId: activeReferenceId,
    timingProfile: defaultTimingProfile,
    viewMode: playlists.viewMode,
    editMode: playlists.editMode,
    playlistSearchQuery,
    onNavigate: navigator.navigateTo,
    onNavigateProviders: shell.showProviders,
    onPlayReference: playback.open,
    onBatchSelectionChange: playlists.setSelectedBatchPlaylistIds,
    onRequestEditPlaylist: playlists.requestEditById,
  };
  const own: Partial<RemoteCatalogRouteProps> =
    route === 'favorites'
      ? {
          favoritesHub: true,
          lastFavoriteId: shell.getLastFavoriteId(),
          onOpenPlaylistRoute: shell.openFavoritePlaylist,
        }
      : {
          initialPlaylistId: address.playlistId ?? null,
          initialItemId: address.assetId ?? null,
          initialPlayerIntent: address.isPlayer === true,
          initialEpisodesView: address.isEpisodes === true,
          initialSeasonNumber: address.seasonNumber ?? null,
          isDirectDetailRoute: address.type === 'movie-detail' || address.type === 'series-detail',
          onOpenedPlaylistChange: shell.reportOpenedPlaylist,
          isFullEpgMode,
          onSetFullEpgMode: shell.setFullEpgMode,
        };

  return (
    <LazyScreen
      loader={props.screens.remoteCatalog}
      t={t}
      title={t(getRouteLabelKey(route))}
      loadingMessage={t(route === 'favorites' ? 'provider.detail.loading' : 'tv.browse.loading.catalog')}
      props={{ ...shared, ...own }}
    />
  );
}
