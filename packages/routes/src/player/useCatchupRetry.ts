import { describePlaybackResourceUrl, type PlaybackStatus, resolveCatchupRetryUrl } from '@qelvo/playback';
import { createIntentFromPlayer, type PlaybackOverlayProps } from '@qelvo/shell';
import { useRef } from 'react';

/** Returns a status listener. When a past programme fails, the listener tries its alternate URL once. */
export function useCatchupRetry({ session, onPlayReference }: PlaybackOverlayProps) {
  const retriedIds = useRef(new Set<string>());

  return (status: PlaybackStatus) => {
    const { id: referenceId, playbackUrl } = session.sourceReference;
    const hasRetried = retriedIds.current.has(referenceId);
    const retryUrl = resolveCatchupRetryUrl({ status, referenceId, playbackUrl, hasRetried });
    if (!retryUrl) return;
    retriedIds.current.add(referenceId);
    console.info('[catchup] retry with alternate url', {
      referenceId,
      previous: describePlaybackResourceUrl(playbackUrl ?? ''),
      next: describePlaybackResourceUrl(retryUrl),
    });
    const reference = {
      ...session.sourceReference,
      playbackUrl: retryUrl,
      updatedAt: new Date().toISOString(),
    };
    onPlayReference(reference, session.isLive ? createIntentFromPlayer(reference, location.hash) : undefined);
  };
}
