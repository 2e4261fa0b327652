import { describePlaybackResourceUrl, type PlaybackStatus, resolveAlternateUrl } from '@qelvo/playback';
import { createIntentFromPlayer, type PlaybackOverlayProps } from '@qelvo/shell';
import { useRef } from 'react';

/**
 * When a channel or a past programme fails before its first picture, `followStatus` tries its alternate URL
 * once. If that fails too, `retry` begins again with the first URL, because its server may only have been down
 * for a moment. Both functions return true if they play another URL.
 *
 * A provider that still counts the last viewer refuses the right URL too. So if the first URL was refused and
 * the alternate one doesn't play either, `followStatus` itself goes back to the first.
 */
export function useAlternateUrl({ session, onPlayReference }: PlaybackOverlayProps) {
  /** The URLs that have shown a picture. They get no second try. */
  const playedUrls = useRef(new Set<string>());
  /** The first URLs, each stored under the alternate URL that was tried after it. */
  const firstUrls = useRef(new Map<string, { readonly url: string; readonly wasRefused: boolean }>());
  const { id: referenceId, streamUrl } = session;

  function play(url: string) {
    console.info('[playback] retry with alternate url', {
      referenceId,
      previous: describePlaybackResourceUrl(streamUrl),
      next: describePlaybackResourceUrl(url),
    });
    const reference = { ...session.sourceReference, playbackUrl: url, updatedAt: new Date().toISOString() };
    onPlayReference(reference, session.isLive ? createIntentFromPlayer(reference, location.hash) : undefined);
    return true;
  }

  return {
    followStatus(status: PlaybackStatus) {
      if (status === 'playing') {
        playedUrls.current.add(streamUrl);
        firstUrls.current.delete(streamUrl);
      }
      if (status !== 'error' && status !== 'refused') return false;

      const first = firstUrls.current.get(streamUrl);
      if (first) return first.wasRefused && play(first.url);
      const hasRetried = playedUrls.current.has(streamUrl);
      const nextUrl = resolveAlternateUrl({ status, referenceId, playbackUrl: streamUrl, hasRetried });
      if (!nextUrl) return false;
      firstUrls.current.set(nextUrl, { url: streamUrl, wasRefused: status === 'refused' });
      return play(nextUrl);
    },

    retry() {
      const first = firstUrls.current.get(streamUrl);
      return first !== undefined && play(first.url);
    },
  };
}
