/*
 * Supplies fixed session data, so that a test has to give only a stream URL and the fields it
 * cares about.
 */
import type { PlaybackSession } from '../../contracts';

/** Creates the session of a channel. `fields` replaces parts of it. */
export const createTestSession = (
  streamUrl: string,
  fields: Partial<PlaybackSession> = {},
): PlaybackSession => {
  // Used for the session and its `sourceReference`, so that both describe the same item.
  const about = {
    id: 'item',
    providerId: 'p',
    routeType: 'live',
    kind: 'asset',
    title: 'Velodrom',
    subtitle: null,
    imageUrl: null,
  } as const;
  const startedAt = '2026-01-01T00:00:00.000Z';
  // `fields` is spread last and isn't merged deeply: a `sourceReference` in it replaces the whole
  // object.
  return {
    ...about,
    streamUrl,
    isLive: true,
    resumePosition: 0,
    startedAt,
    sourceReference: {
      ...about,
      remoteId: 1,
      playlistId: null,
      seriesId: null,
      playbackUrl: streamUrl,
      playbackPosition: null,
      playbackDuration: null,
      updatedAt: startedAt,
    },
    ...fields,
  };
};
