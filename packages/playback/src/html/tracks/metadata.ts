/*
 * Combines what several probes report about the tracks of one file. Metadata entries are told
 * apart by type and index together, detected subtitle tracks by index alone. Each function returns
 * a new list and leaves its inputs as they are.
 */
import { normalizeLanguageCode } from '../../languages';
import type { DetectedSubtitleTrack, MediaMetadataTrack } from '../../probing/contracts';
import { selectTracksOfType } from '../../probing/trackTypes';
import { resolveSubtitleLabel } from './labels';

type Metadata = readonly MediaMetadataTrack[];

/** A new entry takes the place of the current one with the same type and index. */
export function mergeExtractedMetadata(current: Metadata, incoming: Metadata) {
  // A Map keeps a key where it was first added, so a replaced entry holds its place in the list
  // and new ones go to the end.
  const entries = new Map([...current, ...incoming].map((entry) => [`${entry.type} ${entry.index}`, entry]));
  return [...entries.values()];
}

/** Keeps what is already known of a track, and fills only the gaps from the detected tracks. */
export function mergeDetectedSubtitleTracksIntoMetadata(
  current: Metadata,
  detected: readonly DetectedSubtitleTrack[],
) {
  const texts = new Map(selectTracksOfType(current, 'Text').map((entry) => [entry.index, entry]));
  const filled = detected.map((track, position): MediaMetadataTrack => {
    // An index of 0 or less gives way to the position: two tracks that both report 0 become 0 and
    // 1.
    const index = track.index > 0 ? track.index : position;
    const known = texts.get(index);
    return {
      type: 'Text',
      index,
      language: known?.language || track.language,
      title: known?.title || track.label,
      codec: known?.codec || track.codec,
    };
  });
  return mergeExtractedMetadata(current, filled);
}

export const readDetectedSubtitleTracksFromMetadata = (metadata: Metadata) =>
  selectTracksOfType(metadata, 'Text').map(
    ({ index, title, codec, ...entry }, position): DetectedSubtitleTrack => {
      const language = normalizeLanguageCode(entry.language);
      return { index, language, label: resolveSubtitleLabel(title, language, position), codec };
    },
  );

export function mergeDetectedSubtitleTrackLists(
  primaryTracks: readonly DetectedSubtitleTrack[],
  fallbackTracks: readonly DetectedSubtitleTrack[],
) {
  // Duplicates within one list stay; only a fallback track with an index of the primary list is
  // dropped.
  const taken = new Set(primaryTracks.map(({ index }) => index));
  return [...primaryTracks, ...fallbackTracks.filter(({ index }) => !taken.has(index))];
}
