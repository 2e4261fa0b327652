import { catchupSeparator } from '@qelvo/catalog';
import type { SavedReference } from '@qelvo/library';
import type { PlaybackSession } from './contracts';
import { resolvePlaybackTime } from './progress';

/** A catch-up item is a past programme of a live channel: it has a position and an end. */
export const isCatchupReferenceId = (referenceId: string) => referenceId.includes(catchupSeparator);

/** Returns whether the session's item has an end. Only then can it be resumed and finished. */
export const hasPlaybackEnd = ({ id, isLive }: Pick<PlaybackSession, 'id' | 'isLive'>) =>
  !isLive || isCatchupReferenceId(id);

const staleProxyUrl = /^http:\/\/127\.0\.0\.1:\d+\/request\b.*\?url=/;

/**
 * Earlier versions stored some channels with a URL of the app's own proxy, which works only until the app is
 * closed. Returns the provider's URL that such a URL contains, and any other URL unchanged.
 */
export const resolveProviderUrl = (playbackUrl: string): string =>
  (staleProxyUrl.test(playbackUrl) && URL.parse(playbackUrl)?.searchParams.get('url')) || playbackUrl;

/** Returns the session that plays a reference, or null when the reference isn't playable. */
export function createPlaybackSession(
  reference: SavedReference,
  startedAt = new Date().toISOString(),
): PlaybackSession | null {
  const { kind, playbackUrl } = reference;
  if ((kind !== 'asset' && kind !== 'episode') || !playbackUrl) return null;
  const id = String(reference.id ?? '');
  const isLive = reference.routeType === 'live';
  return {
    id,
    providerId: String(reference.providerId ?? ''),
    routeType: reference.routeType,
    kind,
    title: String(reference.title ?? ''),
    subtitle: reference.subtitle ? String(reference.subtitle) : null,
    imageUrl: reference.imageUrl ? String(reference.imageUrl) : null,
    streamUrl: resolveProviderUrl(playbackUrl),
    ...(reference.subtitleUrl ? { subtitleUrl: reference.subtitleUrl } : {}),
    isLive,
    // A channel's reference may hold a position from the history, but live television can't start there.
    resumePosition: (hasPlaybackEnd({ id, isLive }) && resolvePlaybackTime(reference.playbackPosition)) || 0,
    startedAt,
    sourceReference: { ...reference, updatedAt: reference.updatedAt || startedAt },
  };
}
