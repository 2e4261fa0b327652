/*
 * Works through the ways to play one stream until one starts or none is left: the video element
 * itself, the HLS player, the mpegts player, and then the next candidate URL. Starting and
 * recovering share `current`, which holds the URL in use and what was tried with it. An attempt
 * counts as successful once it has begun, not once it plays, so later failures come back through
 * `recoverFromUnsupportedSource`, from a player's `onFailure` or from the element's error handler.
 * `notePlaying` has to be told of playback, since only then may a broken mpegts player be
 * restarted.
 */
import { logPlaybackDebug } from '../log';
import {
  looksLikeHlsStreamUrl,
  looksLikeTransportStreamUrl,
  resolveStreamRetryCandidates,
  type StreamRetryCandidate,
} from './candidates';
import { type MediaErrorDetails, readSourceUrl, unsupportedSource } from './element';
import type { Mount } from './mount';
import type { PlaybackEngine } from './players/contracts';
import { startDashPlayerPlayback } from './players/dashPlayer';
import { startHlsPlayer } from './players/hlsPlayer';
import { startMpegtsPlayer } from './players/mpegtsPlayer';

/** Chooses the engine that plays a mount's stream, and the next one to try when that engine fails. */
export interface FallbackChain {
  getEngine(): PlaybackEngine;
  /**
   * The error handler checks this before it replays a film, so that a replay and a recovery don't
   * load the element at the same time.
   */
  isRecovering(): boolean;
  startPlaybackWithPreferredEngine(): Promise<void>;
  /** Lets the video element play the current URL by itself. */
  startNativePlayback(): Promise<void>;
  /** Tries the next engine or URL. Does nothing while an earlier call is still running. */
  recoverFromUnsupportedSource(mediaError: MediaErrorDetails): Promise<void>;
  /**
   * Meant for each `playing` event; repeated calls for the same player do nothing.
   */
  notePlaying(): void;
}

/** What has been tried with one URL. Each of these is done only once for a URL, so the chain always ends. */
interface Attempts {
  readonly candidate: StreamRetryCandidate;
  readonly index: number;
  hasTriedHls?: true;
  hasTriedMpegts?: true;
  /**
   * Set by `notePlaying` and not by an attempt. Without it, a failed mpegts player isn't
   * restarted.
   */
  hasPlayedMpegts?: true;
  hasRestartedMpegts?: true;
}

/**
 * Stands in for an error when the HLS player is tried first. Nothing has failed yet, so the codes
 * are null and the message gives the reason for the log.
 */
const hlsPreferred: MediaErrorDetails = {
  code: null,
  codeName: null,
  message: 'desktop-hls-player-preferred',
};

export function createFallbackChain(mount: Mount, onTerminalFailure: () => void): FallbackChain {
  const { session, settings, signal, video } = mount;
  const streamRetryCandidates = resolveStreamRetryCandidates({ ...settings, streamUrl: session.streamUrl });
  // The candidate list must have a first entry. The marks of what was tried belong to this object,
  // so they last exactly as long as its URL is in use.
  let current: Attempts = { candidate: streamRetryCandidates[0], index: 0 };
  let recoveryInFlight = false;
  let terminalFailureEmitted = false;
  let announcedPlayer: Mount['player'] = null;

  // Derived from the mount and not stored, so a reset, which sets `mount.player` to null, also
  // turns the answer back to "native".
  const getEngine = () => mount.player?.engine ?? 'native';
  const describeCandidate = () => ({
    streamUrl: current.candidate.url,
    candidateKind: current.candidate.kind,
  });

  async function startNativePlayback() {
    if (signal.aborted) return;
    await mount.resetMediaElementForRecovery();
    // The reset may wait for an old player to release the element, and the mount can end in that
    // time. Setting `src` then would load a stream that nobody stops.
    if (signal.aborted) return;
    video.src = current.candidate.url;
    // Not awaited, because the play promise can stay pending until the stream delivers data.
    // Within a recovery, `recoveryInFlight` would stay true for that long, and an error of the new
    // source could be ignored.
    void mount.play();
  }

  /**
   * True for a live stream that the element can't play. The element would notice this only after a megabyte,
   * and a live stream needs many seconds to send that much.
   */
  const isKnownToFailNatively = () =>
    settings.enableMpegTsFallback &&
    session.isLive &&
    looksLikeTransportStreamUrl(current.candidate.url) &&
    !video.canPlayType('video/mp2t');

  async function tryHlsPlayerForCurrentCandidate(mediaError: MediaErrorDetails) {
    const { candidate, hasTriedHls } = current;
    if (signal.aborted || hasTriedHls) return false;
    if (!settings.enableHlsPlayerFallback || !looksLikeHlsStreamUrl(candidate.url)) return false;
    // Set before the start, so that a player that can't start, or that fails later, isn't tried
    // again with this URL.
    current.hasTriedHls = true;
    return startHlsPlayer(mount, { candidate, mediaError, onFailure: recoverFromUnsupportedSource });
  }

  async function tryMpegtsFallbackForCurrentCandidate(mediaError: MediaErrorDetails) {
    const { candidate, hasTriedMpegts } = current;
    if (signal.aborted || hasTriedMpegts) return false;
    if (!settings.enableMpegTsFallback || !looksLikeTransportStreamUrl(candidate.url)) return false;
    current.hasTriedMpegts = true;
    return startMpegtsPlayer(mount, { candidate, mediaError, onFailure: recoverFromUnsupportedSource });
  }

  /** Starts the same player again if the stream has already played, because most interruptions are short. */
  async function tryMpegtsRestart(mediaError: MediaErrorDetails) {
    const { candidate, hasPlayedMpegts, hasRestartedMpegts } = current;
    if (getEngine() !== 'mpegts' || !hasPlayedMpegts || hasRestartedMpegts) return false;
    // Without this mark, a stream that plays briefly and breaks each time would be restarted
    // without end.
    current.hasRestartedMpegts = true;
    const reason = 'post-start-stall-or-decode-error';
    logPlaybackDebug('mpegts-restart', { ...describeCandidate(), reason, mediaError });
    return startMpegtsPlayer(mount, { candidate, mediaError, onFailure: recoverFromUnsupportedSource });
  }

  async function tryNextCandidate() {
    const index = current.index + 1;
    const candidate = streamRetryCandidates[index];
    if (signal.aborted || !candidate) return false;
    logPlaybackDebug(candidate.kind, {
      previousStreamUrl: current.candidate.url,
      nextStreamUrl: candidate.url,
      candidateIndex: index,
    });
    // The new object drops the marks, so the engines can be tried again. With default settings and
    // two URLs that look like HLS only, repeated failure gives: native at index 0, hls-player at
    // 0, native at 1, hls-player at 1, then the terminal failure.
    current = { candidate, index };
    mount.emitStatus('loading');
    await startNativePlayback();
    return true;
  }

  function emitTerminalFailure(mediaError: MediaErrorDetails) {
    if (signal.aborted || terminalFailureEmitted) return;
    terminalFailureEmitted = true;
    logPlaybackDebug('terminal-failure', {
      classification: 'unsupported-source-after-retries',
      streamUrl: readSourceUrl(video) || session.streamUrl,
      mediaError,
      candidateIndex: current.index,
      candidateCount: streamRetryCandidates.length,
    });
    onTerminalFailure();
  }

  function logFailedEngine(mediaError: MediaErrorDetails) {
    const engine = getEngine();
    if (engine === 'native') logPlaybackDebug('native-failed', { ...describeCandidate(), mediaError });
    else if (engine !== 'dash-player')
      logPlaybackDebug(`${engine}-failure`, {
        ...describeCandidate(),
        reason: 'media-error-event',
        mediaError,
      });
  }

  async function recoverFromUnsupportedSource(mediaError: MediaErrorDetails) {
    if (signal.aborted || recoveryInFlight) return;
    recoveryInFlight = true;
    try {
      // Has to come before the attempts: they replace `mount.player`, from which the name of the
      // failed engine is read.
      logFailedEngine(mediaError);
      const hasStarted =
        (await tryMpegtsRestart(mediaError)) ||
        (await tryHlsPlayerForCurrentCandidate(mediaError)) ||
        (await tryMpegtsFallbackForCurrentCandidate(mediaError)) ||
        (await tryNextCandidate());
      if (!hasStarted) emitTerminalFailure(mediaError);
    } finally {
      // Runs even if an attempt throws. Otherwise each later failure would be ignored.
      recoveryInFlight = false;
    }
  }

  return {
    getEngine,
    isRecovering: () => recoveryInFlight,
    startNativePlayback,
    recoverFromUnsupportedSource,
    async startPlaybackWithPreferredEngine() {
      if (settings.preferHlsPlayerForHls && (await tryHlsPlayerForCurrentCandidate(hlsPreferred))) return;
      // A failed DASH attempt can leave its player on the mount. The reset in
      // `startNativePlayback` destroys it.
      if (settings.enginePreference === 'dash-player-first' && (await startDashPlayerPlayback(mount))) return;
      if (isKnownToFailNatively())
        await recoverFromUnsupportedSource(unsupportedSource('element-cannot-play-mpegts'));
      else await startNativePlayback();
    },
    notePlaying() {
      const { player } = mount;
      // `playing` comes again after each pause or wait for data. Comparing the player objects logs
      // a success once per player, and a restarted mpegts player counts as a new one.
      if (!player || player === announcedPlayer || player.engine === 'dash-player') return;
      announcedPlayer = player;
      if (player.engine === 'mpegts') current.hasPlayedMpegts = true;
      const streamUrl = current.candidate.url;
      logPlaybackDebug(`${player.engine}-success`, { streamUrl, candidateIndex: current.index });
    },
  };
}
