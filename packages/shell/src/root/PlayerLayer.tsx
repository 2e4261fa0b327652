import type { Translator } from '@qelvo/i18n';
import type { PlaybackAdapter } from '@qelvo/playback';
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
}

/** The player above the page, while something plays. */
export function PlayerLayer({ shell, screens, bridgeId, playbackAdapter, t }: PlayerLayerProps) {
  const { playback, spatialNavigation } = shell;
  const session = useStore(playback.session, (current) => current);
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
