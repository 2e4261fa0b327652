import type Hls from 'hls.js';
import type Mpegts from 'mpegts.js';
import type shaka from 'shaka-player';
import { describeFailure, logPlaybackDebug } from '../../log';

/**
 * Returns a function that loads a player when it is first called. Tests replace the player: they set a global
 * variable whose name is the value of `hook`.
 */
export function createPlayerLoader<Player>(hook: string, load: () => Promise<Player>) {
  let loading: Promise<Player | null> | undefined;
  return async (): Promise<Player | null> => {
    if (hook in globalThis) return Reflect.get(globalThis, hook) || null;
    loading ??= load().catch((error: unknown) => {
      logPlaybackDebug('player-load-failed', { reason: describeFailure(error) });
      return null;
    });
    return loading;
  };
}

export const resolveHlsConstructor = createPlayerLoader<typeof Hls>(
  '__QELVO_TEST_HLS_CONSTRUCTOR__',
  async () => (await import('hls.js')).default,
);

export const resolveMpegtsNamespace = createPlayerLoader<typeof Mpegts>(
  '__QELVO_TEST_MPEGTS_NAMESPACE__',
  async () => {
    const { default: mpegts } = await import('mpegts.js');
    // mpegts.js would write whole URLs to the console, and these contain the account's password.
    mpegts.LoggingControl.enableAll = false;
    return mpegts;
  },
);

export const resolveDashPlayerNamespace = createPlayerLoader<typeof shaka>(
  '__QELVO_TEST_DASH_PLAYER_NAMESPACE__',
  async () => (await import('shaka-player')).default,
);
