import type Hls from 'hls.js';
import type Mpegts from 'mpegts.js';
import type shaka from 'shaka-player';
import { describeFailure, logPlaybackDebug } from '../../log';

/**
 * Loads a player on first use, once for the life of the page; one that can't be loaded stays null.
 * A global of the name `hook` takes its place.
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
    // It would write to the console by itself, past the reduction of addresses.
    mpegts.LoggingControl.enableAll = false;
    return mpegts;
  },
);

export const resolveDashPlayerNamespace = createPlayerLoader<typeof shaka>(
  '__QELVO_TEST_DASH_PLAYER_NAMESPACE__',
  async () => (await import('shaka-player')).default,
);
