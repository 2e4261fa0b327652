import { warn } from '@qelvo/common';
import type { PlaybackSession } from '@qelvo/playback';
import type { Navigator } from '../routing/navigator';
import type { Store } from '../store';

export interface WaitingDownloads {
  setPlaybackActive(active: boolean): Promise<unknown>;
}

/**
 * Tells the desktop app whether anything streams, until the returned function is called. Downloads wait as long
 * as something does, because many accounts allow only one stream. Besides the player, the full guide streams
 * too: it shows a preview of the selected channel.
 */
export function announceStreaming(options: {
  readonly session: Store<PlaybackSession | null>;
  readonly navigator: Pick<Navigator, 'state'>;
  readonly downloads: WaitingDownloads;
}): () => void {
  const { session, navigator, downloads } = options;
  let announced: boolean | undefined;

  function announce() {
    const isStreaming = session.get() !== null || navigator.state.get().isFullEpgMode;
    if (isStreaming === announced) return;
    announced = isStreaming;
    downloads
      .setPlaybackActive(isStreaming)
      .catch((error: unknown) => warn('[desktop-downloads] not told of the playback', error));
  }

  // After a reload of the page nothing streams, so the downloads may go on.
  announce();
  const stops = [session.subscribe(announce), navigator.state.subscribe(announce)];
  return () => {
    for (const stop of stops) stop();
  };
}
