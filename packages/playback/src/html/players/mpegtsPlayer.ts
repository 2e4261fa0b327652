/*
 * Plays one stream through mpegts.js on the mount's video element. The library is loaded and
 * checked for browser support, then the element is reset, and only then is the player created,
 * attached and told to load. Missing support and exceptions from that last stage are logged and
 * give false. Errors that the player reports later arrive by its error event instead, and reach
 * the caller through `onFailure`.
 */
import type Mpegts from 'mpegts.js';
import { describeFailure, logPlaybackDebug } from '../../log';
import { unsupportedSource } from '../element';
import type { Mount } from '../mount';
import type { PlayerAttempt } from './contracts';
import { resolveMpegtsNamespace } from './loaders';
import { createStreamLoader } from './mpegtsStreamLoader';

export const brokenStreamCause = 'source-ts-pts-discontinuity-or-bad-remux';
const transportCause = 'upstream-transport-or-cors-failure';
const runtimeError = 'mpegts-runtime-error';

/**
 * The detail is tested before the type, so a format or MSE error counts as a broken stream
 * whatever its type is.
 */
function resolveProbableCause({ ErrorDetails, ErrorTypes }: typeof Mpegts, type: string, detail: string) {
  if (detail === ErrorDetails.MEDIA_FORMAT_ERROR || detail === ErrorDetails.MEDIA_MSE_ERROR)
    return brokenStreamCause;
  return type === ErrorTypes.NETWORK_ERROR ? transportCause : runtimeError;
}

/** Resolves to true when the player has started, and to false when it can't play the stream. */
export async function startMpegtsPlayer(mount: Mount, { candidate, mediaError, onFailure }: PlayerAttempt) {
  const about = { streamUrl: candidate.url, candidateKind: candidate.kind };
  const config = mount.settings.mpegtsConfig;
  const giveUp = (reason: string) => {
    logPlaybackDebug('mpegts-failure', { ...about, reason, mediaError });
    return false;
  };

  logPlaybackDebug('mpegts-start', { ...about, config });
  const mpegts = await resolveMpegtsNamespace();
  if (mount.signal.aborted) return false;
  if (!mpegts?.isSupported()) return giveUp('mpegts-runtime-unsupported');
  const { msePlayback, mseLivePlayback } = mpegts.getFeatureList();
  // Either feature is enough, so the start is given up only if both are missing.
  if (!msePlayback && !mseLivePlayback) return giveUp('mpegts-feature-list-unsupported');
  await mount.resetMediaElementForRecovery();
  if (mount.signal.aborted) return false;

  try {
    const player = mpegts.createPlayer(
      { type: 'mpegts', isLive: mount.session.isLive, url: candidate.url },
      { ...config, customLoader: createStreamLoader(mpegts) },
    );
    // `destroy` also unloads the stream and detaches the element.
    mount.player = { engine: 'mpegts', destroy: () => player.destroy() };
    player.on(mpegts.Events.ERROR, (errorType: string, errorDetail: string, errorInfo: unknown) => {
      const probableCause = resolveProbableCause(mpegts, errorType, errorDetail);
      const details = { reason: runtimeError, errorType, errorDetail, errorInfo, probableCause };
      logPlaybackDebug('mpegts-failure', { ...about, ...details });
      // An error with the fallback cause is only logged; the caller isn't told and the player
      // stays in place.
      if (probableCause !== runtimeError) onFailure(unsupportedSource(errorDetail || runtimeError));
    });
    player.attachMediaElement(mount.video);
    player.load();
  } catch (error) {
    // `mount.player` is set right after `createPlayer` returns, so it tells a failed creation from
    // a failure while attaching or loading. It's read before the reset, which may change it.
    const reason = mount.player ? describeFailure(error) : 'mpegts-create-player-failed';
    await mount.resetMediaElementForRecovery();
    return giveUp(reason);
  }
  mount.emitStatus('loading');
  // Not awaited, so true means that loading has begun, not that a picture is showing.
  void mount.play();
  return true;
}
