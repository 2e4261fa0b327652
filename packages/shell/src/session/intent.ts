/*
 * Builds the intent that accompanies a playback session, recording where playback began and which
 * item it plays.
 */
import type { SavedReference } from '@qelvo/library';
import type { PlaybackIntent } from '@qelvo/playback';

/**
 * Episode `e1` of series `s` gives `assetId` `s` and `episodeId` `e1`. Without a `seriesId`,
 * `assetId` is the reference's own id and `episodeId` is null.
 */
export const createPlaybackIntent = (
  reference: SavedReference,
  originRoute: string,
  originType: PlaybackIntent['originType'],
): PlaybackIntent => ({
  originRoute,
  originType,
  providerId: reference.providerId,
  playlistId: reference.playlistId,
  assetId: reference.seriesId || reference.id,
  episodeId: reference.seriesId ? reference.id : null,
  reference,
});

export const createIntentFromBrowse = (reference: SavedReference, currentHash: string) =>
  createPlaybackIntent(reference, currentHash, 'browse');

export const createIntentFromDetail = (reference: SavedReference, currentHash: string) =>
  createPlaybackIntent(reference, currentHash, 'detail');

export const createIntentFromPlayer = (reference: SavedReference, currentHash: string) =>
  createPlaybackIntent(reference, currentHash, 'player');
