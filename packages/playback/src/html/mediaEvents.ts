/*
 * Turns the element's events into status reports, progress commits and recovery. An error takes
 * one of three ways: to the fallback chain, to a single replay from the last known position, or to
 * the caller as status "error". `pendingSeekTime` links the replay to the later load: the error
 * handler sets it, and `loadedmetadata` or `playing` uses it up.
 */
import { logPlaybackDebug } from '../log';
import { canSeekPlayback, clampPlaybackPosition, resolvePlaybackTime } from '../progress';
import {
  decodeErrorCode,
  type MediaErrorDetails,
  readElementState,
  readMediaErrorDetails,
  readSourceUrl,
  unsupportedSource,
  unsupportedSourceCode,
} from './element';
import type { FallbackChain } from './fallbackChain';
import type { Mount } from './mount';
import { brokenStreamCause } from './players/mpegtsPlayer';
import type { ProgressReports } from './progressReports';

/**
 * Listens to the video element until the mount ends. Reports its status and progress, and tries again after
 * an error.
 */
export function bindMediaEvents(mount: Mount, chain: FallbackChain, progress: ProgressReports) {
  const { session, settings, signal, video } = mount;
  const canSeek = canSeekPlayback(session);
  /**
   * The position to seek to when the element has loaded its media: at the start the resume position, and
   * after an error the last known position.
   */
  let pendingSeekTime = canSeek ? resolvePlaybackTime(session.resumePosition) : null;
  // Never reset, so a mount gets one replay at most, and a film that breaks at the same place each
  // time ends in an error.
  let errorResumeReplayAttempted = false;

  const readStreamUrl = () => readSourceUrl(video) || session.streamUrl;

  function applyPendingSeek() {
    if (pendingSeekTime === null) return;
    // The duration is NaN until the metadata has loaded, so this can't run when the position is
    // chosen.
    video.currentTime = clampPlaybackPosition(video.duration, pendingSeekTime);
    // Cleared after use, or the next `playing` event would throw the viewer back to this position.
    pendingSeekTime = null;
  }

  // Takes the first usable position, the most direct source first. Zero counts as unknown: if the
  // resolved values are 0, 754 and 750, the result is 754.
  const resolveErrorResumeSeekTime = () =>
    [
      video.currentTime,
      progress.getLast().currentTime,
      progress.getLastCommittedTime(),
      session.resumePosition,
    ]
      .map(resolvePlaybackTime)
      .find(Boolean);

  function tryReplayFromLastKnownPosition(mediaError: MediaErrorDetails) {
    if (!settings.enableErrorResumeReplay || errorResumeReplayAttempted || !canSeek || chain.isRecovering())
      return false;
    // Read before `startNativePlayback`, which unloads the element and so loses its current time.
    const resumeFromTime = resolveErrorResumeSeekTime();
    if (!resumeFromTime) return false;
    errorResumeReplayAttempted = true;
    pendingSeekTime = resumeFromTime;
    logPlaybackDebug('error-resume-replay', {
      streamUrl: readStreamUrl(),
      activePlaybackEngine: chain.getEngine(),
      resumeFromTime,
      mediaError,
    });
    progress.commitProgress();
    mount.emitStatus('loading');
    void chain.startNativePlayback();
    return true;
  }

  // Code 4 goes straight to the chain, since loading the same URL again wouldn't help. Other codes
  // try the replay first. After that, a decode error under mpegts still goes to the chain, while a
  // network error, code 2, ends as status "error".
  function handleError() {
    if (mount.isSuspended) return;
    const mediaError = readMediaErrorDetails(video);
    if (mediaError.code === unsupportedSourceCode) return void chain.recoverFromUnsupportedSource(mediaError);
    if (tryReplayFromLastKnownPosition(mediaError)) return;

    const streamUrl = readStreamUrl();
    if (chain.getEngine() === 'mpegts') {
      const isDecodeError = mediaError.code === decodeErrorCode;
      logPlaybackDebug('mpegts-failure', {
        streamUrl,
        reason: isDecodeError
          ? 'mpegts-decode-error-switch-candidate'
          : 'video-error-event-after-mpegts-success',
        probableCause: brokenStreamCause,
        recommendation: 'remux-ts-at-origin',
        mediaError,
      });
      if (isDecodeError)
        return void chain.recoverFromUnsupportedSource(
          unsupportedSource(mediaError.message || 'mpegts-decode-error'),
        );
    }
    logPlaybackDebug('video-error-event', { streamUrl, isLive: session.isLive, ...readElementState(video) });
    mount.emitStatus('error');
    progress.commitProgress();
  }

  function reportStandstill() {
    mount.emitStatus('paused');
    progress.commitProgress();
  }

  const handlers = {
    loadedmetadata() {
      // Seeks first, so that the element already stands at the resume position, and not at 0, when
      // progress is read.
      applyPendingSeek();
      progress.read();
    },
    waiting() {
      if (!mount.isSuspended) mount.emitStatus('loading');
    },
    playing() {
      applyPendingSeek();
      chain.notePlaying();
      mount.emitStatus('playing');
      progress.commitProgress();
    },
    // At the natural end the browser sends `pause` and then `ended`. Skipping the first reports
    // the standstill once.
    pause() {
      // An element that fails sends `pause` too. The caller must see the error and not "paused".
      if (!mount.isSuspended && !video.ended && !video.error) reportStandstill();
    },
    timeupdate: progress.commitIfDue,
    ended: reportStandstill,
    error: handleError,
  };
  // The signal removes the listeners. `end` aborts it before it unloads the element, so the events
  // of that unload don't reach these handlers.
  for (const [name, handler] of Object.entries(handlers)) video.addEventListener(name, handler, { signal });
}
