import { describePlaybackResourceUrl, type PlaybackStatus, resolveAlternateUrl } from '@qelvo/playback';
import { createIntentFromPlayer, type PlaybackOverlayProps } from '@qelvo/shell';
import { useRef } from 'react';

/**
 * Returns a status listener. When a channel or a past programme fails before its first picture, the listener
 * tries its alternate URL once.
 */
export function useAlternateUrl({ session, onPlayReference }: PlaybackOverlayProps) {
  /** The URLs that get no second try: those that have shown a picture, and the alternate URLs. */
  const keptUrls = useRef(new Set<string | null>());

  return (status: PlaybackStatus) => {
    const { id: referenceId, playbackUrl } = session.sourceReference;
    if (status === 'playing') keptUrls.current.add(playbackUrl);
    const hasRetried = keptUrls.current.has(playbackUrl);
    const retryUrl = resolveAlternateUrl({ status, referenceId, playbackUrl, hasRetried });
    if (!retryUrl) return;
    keptUrls.current.add(retryUrl);
    console.info('[playback] retry with alternate url', {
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
