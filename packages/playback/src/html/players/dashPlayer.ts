import { describeFailure, logPlaybackDebug } from '../../log';
import type { Mount } from '../mount';
import type { StreamingPlayer } from './contracts';
import { resolveDashPlayerNamespace } from './loaders';

/** Plays the session's stream, DASH or HLS, with Shaka. Returns false if another way must be tried. */
export async function startDashPlayerPlayback(mount: Mount) {
  const shaka = await resolveDashPlayerNamespace();
  if (mount.signal.aborted || !shaka) return false;
  await mount.resetMediaElementForRecovery();
  if (mount.signal.aborted) return false;

  const { streamUrl, isLive } = mount.session;
  let player: StreamingPlayer | null = null;
  try {
    shaka.polyfill.installAll();
    if (!shaka.Player.isBrowserSupported()) return false;
    const instance = new shaka.Player();
    player = { engine: 'dash-player', instance, destroy: () => instance.destroy() };
    mount.player = player;
    instance.addEventListener('trackschanged', () =>
      mount.notifyTrackOptionsChanged('dash-player-text-tracks-changed'),
    );
    instance.addEventListener('textchanged', () =>
      mount.notifyTrackOptionsChanged('dash-player-text-track-visibility-changed'),
    );
    await instance.attach(mount.video);
    await instance.load(streamUrl);
  } catch (error) {
    // `load` also fails when the player was destroyed. Then this playback must not touch the element any
    // more.
    if (mount.player !== player) return true;
    const reason = describeFailure(error);
    logPlaybackDebug('dash-player-load-failed, falling back to native', { streamUrl, isLive, reason });
    return false;
  }
  if (mount.player !== player) return true;
  mount.notifyTrackOptionsChanged('dash-player-loaded');
  await mount.play();
  return true;
}
