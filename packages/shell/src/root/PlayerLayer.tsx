import type { DownloadErrorCode } from '@qelvo/bridge';
import type { Translator } from '@qelvo/i18n';
import type { PlaybackAdapter } from '@qelvo/playback';
import { useEffect } from 'react';
import { useDesktopDownloads } from '../downloads/DesktopDownloadsContext';
import { getLibraryRouteLabel } from '../routing/routeLabels';
import { useStore } from '../store';
import type { Shell } from './createShell';
import type { ShellScreens } from './screens';

interface PlayerLayerProps {
  readonly shell: Shell;
  readonly screens: ShellScreens;
  readonly bridgeId: string;
  readonly playbackAdapter: PlaybackAdapter;
  readonly t: Translator;
  readonly onDownloadError: (code: DownloadErrorCode) => void;
}

/** Shows the player while something plays. */
export function PlayerLayer({
  shell,
  screens,
  bridgeId,
  playbackAdapter,
  t,
  onDownloadError,
}: PlayerLayerProps) {
  const { playback, spatialNavigation } = shell;
  const session = useStore(playback.session, (current) => current);

  // When the player opens a download whose file is missing, the download's task gets the error
  // "missing-file".
  const { tasks } = useDesktopDownloads().snapshot;
  const isFileMissing = tasks.some(
    ({ id, errorCode }) => id === session?.intent?.downloadTaskId && errorCode === 'missing-file',
  );
  useEffect(() => {
    if (!isFileMissing) return;
    playback.close();
    onDownloadError('missing-file');
  }, [isFileMissing, playback, onDownloadError]);

  if (!session) return null;
  return (
    <screens.PlaybackOverlay
      session={session}
      routeLabel={getLibraryRouteLabel(session.routeType, t)}
      bridgeId={bridgeId}
      t={t}
      playbackAdapter={playbackAdapter}
      spatialNavigation={spatialNavigation}
      onClose={playback.close}
      onProgress={playback.reportProgress}
      onPlayReference={playback.open}
    />
  );
}
