import type { PlaybackMountInput, PlaybackSession, PlaybackStatus } from '../contracts';
import { describeFailure, logPlaybackDebug } from '../log';
import { noteStreamEnd } from '../streamEnds';
import { playVideo, unloadVideo } from './element';
import type { HtmlPlaybackSettings } from './options';
import type { StreamingPlayer } from './players/contracts';

/**
 * One playback on one element. It is over when `signal` is aborted: check `signal` after every `await`, and
 * pass it to `addEventListener`.
 */
export interface Mount {
  readonly session: PlaybackSession;
  readonly video: HTMLVideoElement;
  readonly settings: HtmlPlaybackSettings;
  /** Aborted by `unmount`. */
  readonly signal: AbortSignal;
  /** The streaming player that feeds the element; null while the element plays by itself. */
  player: StreamingPlayer | null;
  /** True while the element is unloaded on purpose. Its waiting, pause and error events are then ignored. */
  isSuspended: boolean;
  /** True when the caller shows subtitles or follows the track lists. */
  readonly hasTrackListener: boolean;
  /** Counts the tracks, for the log. Undefined until the code for tracks is loaded. */
  countTracks?(): { readonly subtitleTrackCount: number; readonly audioTrackCount: number };
  emitStatus(status: PlaybackStatus): void;
  emitSubtitleChange(html: string | null): void;
  /** Logs the reason and tells the code that started the playback to read the track lists again. */
  notifyTrackOptionsChanged(reason: string, details?: Readonly<Record<string, unknown>>): void;
  play(): Promise<void>;
  /** Destroys the player and unloads the element; resolves once the element is free for the next source. */
  resetMediaElementForRecovery(): Promise<void>;
}

/**
 * The DASH player releases its element some time after `destroy`. The next mount of the same element must
 * wait for that.
 */
const pendingReleases = new WeakMap<HTMLVideoElement, Promise<unknown>>();

async function destroyPlayer(player: StreamingPlayer) {
  try {
    await player.destroy();
  } catch (error) {
    logPlaybackDebug('player-destroy-failed', { engine: player.engine, reason: describeFailure(error) });
  }
}

export function createMount(
  input: PlaybackMountInput,
  video: HTMLVideoElement,
  settings: HtmlPlaybackSettings,
): { readonly mount: Mount; end(): void } {
  const ending = new AbortController();
  let isOver = false;
  let hasFailed = false;

  const mount: Mount = {
    session: input.session,
    video,
    settings,
    signal: ending.signal,
    player: null,
    isSuspended: false,
    hasTrackListener: Boolean(input.onSubtitleChange ?? input.onTracksChange),
    emitStatus(status) {
      hasFailed = status === 'error';
      if (!isOver) input.onStatusChange(status);
    },
    emitSubtitleChange(html) {
      if (!isOver) input.onSubtitleChange?.(html);
    },
    notifyTrackOptionsChanged(reason, details) {
      if (isOver) return;
      const { streamUrl } = input.session;
      logPlaybackDebug('track-options-changed', { reason, streamUrl, ...mount.countTracks?.(), ...details });
      input.onTracksChange?.();
    },
    play: () => playVideo(video, mount.emitStatus, settings.mutedPlayback),
    async resetMediaElementForRecovery() {
      const { player } = mount;
      mount.player = null;
      if (player) pendingReleases.set(video, destroyPlayer(player));
      unloadVideo(video);
      await pendingReleases.get(video);
    },
  };

  return {
    mount,
    end() {
      ending.abort();
      if (!hasFailed) noteStreamEnd();
      mount.emitSubtitleChange(null);
      isOver = true;
      video.removeAttribute('poster');
      void mount.resetMediaElementForRecovery();
    },
  };
}
