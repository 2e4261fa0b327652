import type { DownloadTask } from '@qelvo/bridge';
import { warn } from '@qelvo/common';
import { resolveProviderIdFromSeriesIdentifier, type SavedReference } from '@qelvo/library';
import {
  applyPlaybackProgress,
  createPlaybackSession,
  type PlaybackAdapter,
  type PlaybackIntent,
  type PlaybackProgressSnapshot,
  type PlaybackSession,
  resolvePlaybackSessionKey,
} from '@qelvo/playback';
import type { AppRoute } from '../contracts';
import { buildDesktopDownloadReference } from '../downloads/reference';
import { rememberLockHolders } from '../parental/lockHolders';
import type { Navigator } from '../routing/navigator';
import { buildHashFromRoute } from '../routing/routeHash';
import { isPlayerRoute, resolveParentRoute } from '../routing/routeRules';
import { createStore, type Store } from '../store';
import type { HistoryWriter } from './historyWriter';
import { createIntentFromBrowse, createIntentFromPlayer, createPlaybackIntent } from './intent';
import { resolveLivePlayerRouteSync, resolvePlaybackCloseUnwind } from './playerRoutes';

export interface PlaybackDownloads {
  updatePlaybackProgress(progress: {
    readonly taskId: string;
    readonly currentTime: number;
    readonly duration: number | null;
  }): Promise<unknown>;
}

export interface ShellPlayback {
  /** The current playback. The player is shown only while there is one. */
  readonly session: Store<PlaybackSession | null>;
  open(reference: SavedReference, intent?: PlaybackIntent): void;
  openDownload(task: DownloadTask): void;
  /** `sessionKey` names the session that the report is about. Late reports about earlier ones are ignored. */
  reportProgress(snapshot: PlaybackProgressSnapshot, sessionKey: string): void;
  close(): void;
}

export function createShellPlayback(options: {
  readonly adapter: Pick<PlaybackAdapter, 'getProgressSnapshot'>;
  readonly downloads: PlaybackDownloads;
  readonly navigator: Pick<Navigator, 'state' | 'navigateTo' | 'replaceRoute' | 'stepBack'>;
  readonly history: HistoryWriter;
  /** Called when the player has closed and the screen beneath it is visible again. */
  onReturnToPage(): void;
}): ShellPlayback {
  const { adapter, downloads, navigator, history } = options;
  const session = createStore<PlaybackSession | null>(null);
  // The length of the window's history when the interface was loaded. Closing the player must not go back
  // beyond this point.
  const firstHistoryEntry = window.history.length;
  /**
   * The player covers the screen from which it was opened. When the person chooses another channel in the
   * player, the channel's route replaces that screen's route, which is kept here until the player closes.
   */
  let coveredRoute: AppRoute | null = null;

  function isPlayingChannel({ routeType, id, playbackUrl }: SavedReference) {
    const current = session.get();
    const source = current?.sourceReference;
    return (
      current?.isLive === true &&
      routeType === 'live' &&
      source?.id === id &&
      (source.playbackUrl ?? '') === (playbackUrl ?? '')
    );
  }

  function open(reference: SavedReference, intent?: PlaybackIntent) {
    if (!intent && isPlayingChannel(reference)) return;
    const next = createPlaybackSession(reference);
    if (!next) return;

    const { route, hash } = navigator.state.get();
    const switchesChannel = reference.routeType === 'live' && session.get()?.isLive === true;
    const isPlayerIntent = intent?.originType === 'player';
    const effectiveIntent = switchesChannel
      ? isPlayerIntent
        ? intent
        : createIntentFromPlayer(reference, hash)
      : (intent ?? createIntentFromBrowse(reference, hash));

    if (switchesChannel) {
      const playerRoute = resolveLivePlayerRouteSync({
        current: route,
        referenceId: reference.id,
        referencePlaylistId: reference.playlistId,
      });
      if (playerRoute && `#/${buildHashFromRoute(playerRoute)}` !== hash) {
        if (!isPlayerRoute(route)) coveredRoute = route;
        navigator.replaceRoute(playerRoute);
      }
    }

    session.set({ ...next, intent: effectiveIntent });
    if (effectiveIntent.originType === 'downloads') return;
    history.write(reference);
    // Items in favourite playlists are copies, whose ids begin with "fav:".
    const isCopy = resolveProviderIdFromSeriesIdentifier(reference.id) === null;
    if (isCopy) void rememberLockHolders(reference);
  }

  /**
   * Returns the reference with the current position. For a download, also stores the position in its task.
   */
  function recordProgress(current: PlaybackSession, snapshot: PlaybackProgressSnapshot) {
    const reference = applyPlaybackProgress(current.sourceReference, snapshot);
    const taskId = current.intent?.originType === 'downloads' ? current.intent.downloadTaskId : undefined;
    if (taskId) {
      const currentTime = reference.playbackPosition ?? 0;
      downloads
        .updatePlaybackProgress({ taskId, currentTime, duration: snapshot.duration })
        .catch((error: unknown) => warn('[desktop-downloads] position not stored', error));
    }
    return { reference, belongsToHistory: !taskId };
  }

  function readFinalProgress(current: PlaybackSession) {
    try {
      const { reference, belongsToHistory } = recordProgress(current, adapter.getProgressSnapshot());
      if (belongsToHistory) history.write(reference);
    } catch (error) {
      warn('[playback] unable to read final progress snapshot', error);
    }
  }

  return {
    session,
    open,

    openDownload(task) {
      const reference = buildDesktopDownloadReference(task);
      const intent = createPlaybackIntent(reference, '#/downloads', 'downloads');
      open(reference, { ...intent, downloadTaskId: task.id });
    },

    reportProgress(snapshot, sessionKey) {
      const current = session.get();
      if (!current || resolvePlaybackSessionKey(current) !== sessionKey) return;
      const { reference, belongsToHistory } = recordProgress(current, snapshot);
      session.set({
        ...current,
        resumePosition: reference.playbackPosition ?? 0,
        sourceReference: reference,
      });
      if (!belongsToHistory) return;
      if (snapshot.completed) history.write(reference);
      else history.writeProgress(reference);
    },

    close() {
      const current = session.get();
      if (!current) return;
      readFinalProgress(current);
      session.set(null);

      // Choosing another channel in the player may have replaced the route of the page beneath. Restores that
      // route, so that the code below doesn't leave that page.
      if (coveredRoute) navigator.replaceRoute(coveredRoute);
      coveredRoute = null;

      const { route, isFullEpgMode } = navigator.state.get();
      const unwind = isFullEpgMode
        ? null
        : resolvePlaybackCloseUnwind(route, window.history.length - firstHistoryEntry + 1);
      if (unwind?.type === 'history-back') {
        window.addEventListener('hashchange', options.onReturnToPage, { once: true });
        return navigator.stepBack(resolveParentRoute(route));
      }
      if (unwind) navigator.navigateTo(unwind.route);
      options.onReturnToPage();
    },
  };
}
