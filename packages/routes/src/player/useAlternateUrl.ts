import { describePlaybackResourceUrl, type PlaybackStatus, resolveAlternateUrl } from '@qelvo/playback';
import { createIntentFromPlayer, type PlaybackOverlayProps } from '@qelvo/shell';
import { useRef } from 'react';

/**
 * Returns a status listener. When a channel or a past programme fails before its first picture, the listener
 * tries its alternate URL once. It returns true if it plays another URL.
 *
 * A provider that still counts the last viewer refuses the right URL too. So if the first URL was refused and
 * the alternate one doesn't play either, the listener goes back to the first.
 */
export function useAlternateUrl({ session, onPlayReference }: PlaybackOverlayProps) {
  /** The URLs that get no second try: those that have shown a picture, and the alternate URLs. */
  const keptUrls = useRef(new Set<string | null>());
  /** The refused URLs, each stored under the URL that was tried after it. */
  const refusedUrls = useRef(new Map<string | null, string | null>());

  return (status: PlaybackStatus) => {
    if (status === 'loading') return false;
    const { id: referenceId, playbackUrl } = session.sourceReference;
    const refusedUrl = refusedUrls.current.get(playbackUrl);
    refusedUrls.current.delete(playbackUrl);
    if (status === 'playing') keptUrls.current.add(playbackUrl);
    if (status === 'playing' || status === 'paused') return false;

    const hasRetried = keptUrls.current.has(playbackUrl);
    const nextUrl = refusedUrl ?? resolveAlternateUrl({ status, referenceId, playbackUrl, hasRetried });
    if (!nextUrl) return false;
    if (!refusedUrl) keptUrls.current.add(nextUrl);
    if (status === 'refused') refusedUrls.current.set(nextUrl, playbackUrl);
    console.info('[playback] retry with alternate url', {
      referenceId,
      previous: describePlaybackResourceUrl(playbackUrl ?? ''),
      next: describePlaybackResourceUrl(nextUrl),
    });
    const reference = {
      ...session.sourceReference,
      playbackUrl: nextUrl,
      updatedAt: new Date().toISOString(),
    };
    onPlayReference(reference, session.isLive ? createIntentFromPlayer(reference, location.hash) : undefined);
    return true;
  };
}
