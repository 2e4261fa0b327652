import { appCatalogMaterializationService } from '@qelvo/catalog';
import { warn } from '@qelvo/common';
import type { Locale, Translator } from '@qelvo/i18n';
import {
  appLibraryDatabase,
  appUserStateStore,
  backfillFavoriteSeriesSourceContext,
  ensureDefaultFavoritePlaylists,
  isAppLibraryUnreadable,
} from '@qelvo/library';
import type { PlaybackAdapter } from '@qelvo/playback';
import { useCallback, useEffect, useState } from 'react';
import type { DesktopDownloadsClient, DesktopM3uFilesClient, PlatformBridge } from '../contracts';
import { DesktopDownloadsProvider } from '../downloads/DesktopDownloadsContext';
import { resolveDownloadErrorKey } from '../downloads/errors';
import { DeleteFavoritesConfirmModal } from '../favorites/DeleteFavoritesConfirmModal';
import { useFavoritesCleanup } from '../favorites/useFavoritesCleanup';
import { TvShellLayout } from '../layout/TvShellLayout';
import { usePlaylistManagement } from '../playlists/usePlaylistManagement';
import { useStore } from '../store';
import { AppSpinner } from '../toasts/AppSpinner';
import { AppToasts } from '../toasts/AppToasts';
import { maxToastDurationMs, pushAppToast } from '../toasts/requests';
import '../styles/index.css';
import { createShell } from './createShell';
import { ErrorBoundary } from './ErrorBoundary';
import { PlayerLayer } from './PlayerLayer';
import { RouteScreen } from './RouteScreen';
import { ScreenBoundary } from './ScreenBoundary';
import { ShellHeader } from './ShellHeader';
import { ShellSidebar } from './ShellSidebar';
import type { ShellScreens } from './screens';
import { TrailerLayer } from './TrailerLayer';
import { useAppTranslator } from './useAppTranslator';
import { usePlaylistRequests } from './usePlaylistRequests';

export interface AppShellProps {
  readonly bridge: PlatformBridge;
  readonly playbackAdapter: PlaybackAdapter;
  readonly desktopDownloads: DesktopDownloadsClient;
  readonly desktopM3uFiles: DesktopM3uFilesClient;
  readonly screens: ShellScreens;
}

async function prepareFavorites(locale: Locale) {
  await ensureDefaultFavoritePlaylists({ locale });
  await backfillFavoriteSeriesSourceContext();
}

async function tellUnreadableLibrary(t: Translator) {
  const message = t('library.unreadable');
  // This function is called again when the translation has been loaded. Because of `key`, the translated
  // message then replaces the English one.
  if (await isAppLibraryUnreadable())
    pushAppToast({ key: 'unreadable-library', tone: 'error', durationMs: maxToastDurationMs, message });
}

/** The whole interface. Later changes of its properties have no effect. */
export function AppShell({
  bridge,
  playbackAdapter,
  desktopDownloads,
  desktopM3uFiles,
  screens,
}: AppShellProps) {
  const { locale, t } = useAppTranslator();
  const [shell] = useState(() =>
    createShell({
      bridge,
      playbackAdapter,
      downloads: desktopDownloads,
      playlists: appLibraryDatabase.playlists,
      userState: appUserStateStore,
      catalog: appCatalogMaterializationService,
    }),
  );
  const screen = useStore(shell.navigator.state, (state) => state.screen);
  const isFullEpgMode = useStore(shell.navigator.state, (state) => state.isFullEpgMode);
  const isPlaying = useStore(shell.playback.session, (session) => session !== null);
  const [isSidebarCollapsed, setSidebarCollapsed] = useState(false);

  useEffect(() => shell.start(), [shell]);
  useEffect(() => {
    prepareFavorites(locale).then(shell.bumpUserState, (error: unknown) =>
      warn('[shell] default favourites not prepared', error),
    );
  }, [shell, locale]);

  useEffect(() => void tellUnreadableLibrary(t), [t]);

  const playlists = usePlaylistManagement(screen, t);
  usePlaylistRequests(playlists);
  const favorites = useFavoritesCleanup({ screen, locale, t, onDeleted: shell.bumpUserState });
  const reportDownloadError = useCallback(
    (code: string) =>
      pushAppToast({
        key: `desktop-download-error-${code}`,
        tone: 'error',
        message: t(resolveDownloadErrorKey(code)),
      }),
    [t],
  );

  const platform = window.qelvoDesktop?.platform;
  const classes = [
    'tv-shell--content-full tv-shell--platform-desktop',
    `tv-shell--desktop-route-${screen}`,
    platform && `tv-shell--desktop-${platform}`,
    // The player's picture lies beneath the page, so the sidebar and the screen are hidden. They stay
    // mounted.
    isPlaying && 'tv-shell--desktop-playback-hidden',
  ];

  return (
    <DesktopDownloadsProvider
      client={window.qelvoDesktop ? desktopDownloads : null}
      onError={reportDownloadError}
      onPlayTask={shell.playback.openDownload}
    >
      <TvShellLayout
        presentation="desktop"
        className={classes.filter(Boolean).join(' ')}
        sidebarExpanded={!isSidebarCollapsed}
        isFullScreen={isFullEpgMode}
        sidebar={
          <ShellSidebar
            shell={shell}
            t={t}
            collapsed={isSidebarCollapsed}
            onToggleCollapsed={() => setSidebarCollapsed(!isSidebarCollapsed)}
          />
        }
        header={screen !== 'search' && <ShellHeader shell={shell} playlists={playlists} t={t} />}
      >
        {favorites.isConfirmOpen && (
          <DeleteFavoritesConfirmModal t={t} onConfirm={favorites.confirm} onCancel={favorites.cancel} />
        )}
        {playlists.dialogs}
        <ScreenBoundary shell={shell} t={t}>
          <RouteScreen
            shell={shell}
            screens={screens}
            playlists={playlists}
            desktopM3uFiles={desktopM3uFiles}
            favoritesCleanup={favorites.settings}
            locale={locale}
            t={t}
          />
        </ScreenBoundary>
        <AppSpinner />
      </TvShellLayout>
      {isPlaying && (
        <ErrorBoundary area="player" onError={shell.playback.close}>
          <PlayerLayer
            shell={shell}
            screens={screens}
            bridgeId={bridge.id}
            playbackAdapter={playbackAdapter}
            t={t}
            onDownloadError={reportDownloadError}
          />
        </ErrorBoundary>
      )}
      <TrailerLayer shell={shell} t={t} />
      <AppToasts />
    </DesktopDownloadsProvider>
  );
}
