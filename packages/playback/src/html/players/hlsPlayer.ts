/*
 * Loads hls.js when it is needed, connects a new instance to the mount's element and starts
 * playback. Failures up to the end of the setup give false, while later fatal ones arrive through
 * `onFailure`, so a caller has to handle both.
 */
import { describeFailure, logPlaybackDebug } from '../../log';
import { unsupportedSource } from '../element';
import type { Mount } from '../mount';
import type { PlayerAttempt } from './contracts';
import { resolveHlsConstructor } from './loaders';

/** Resolves to true when the player has started, and to false when it can't play the stream. */
export async function startHlsPlayer(mount: Mount, { candidate, mediaError, onFailure }: PlayerAttempt) {
  const about = { streamUrl: candidate.url, candidateKind: candidate.kind };
  const giveUp = (reason: string) => {
    logPlaybackDebug('hls-player-failure', { ...about, reason, mediaError });
    return false;
  };

  logPlaybackDebug('hls-player-start', about);
  const Hls = await resolveHlsConstructor();
  if (mount.signal.aborted) return false;
  if (!Hls?.isSupported()) return giveUp('hls-player-runtime-unsupported');
  await mount.resetMediaElementForRecovery();
  if (mount.signal.aborted) return false;

  try {
    const hls = new Hls();
    // Stored before the setup goes on, so that a reset can destroy this instance if a later step
    // throws.
    mount.player = { engine: 'hls-player', instance: hls, destroy: () => hls.destroy() };
    hls.on(Hls.Events.SUBTITLE_TRACKS_UPDATED, () =>
      mount.notifyTrackOptionsChanged('hls-player-subtitle-tracks-updated'),
    );
    hls.on(Hls.Events.SUBTITLE_TRACK_SWITCH, () =>
      mount.notifyTrackOptionsChanged('hls-player-subtitle-track-switched'),
    );
    hls.on(Hls.Events.ERROR, (_event, { fatal, details, type }) => {
      // Errors that aren't fatal don't end playback, so they must not use up a fallback.
      if (fatal) onFailure(unsupportedSource(details || type || 'hls-player-fatal-error'));
    });
    hls.attachMedia(mount.video);
    hls.loadSource(candidate.url);
  } catch (error) {
    // Destroys the half-connected player, so that the next attempt finds a free element.
    await mount.resetMediaElementForRecovery();
    return giveUp(describeFailure(error));
  }
  mount.emitStatus('loading');
  // Not awaited: the caller's recovery would stay in flight while the stream loads, and would
  // ignore a fatal error in that time.
  void mount.play();
  return true;
}
