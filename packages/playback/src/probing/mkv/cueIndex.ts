// Reads the two indexes of a Matroska file. One tells where the file's parts lie, such as its list of tracks.
// The other tells where the data for a given time lies: in which cluster, and in which block of the cluster.
// Positions count from the start of the data in the segment, the element that contains all these parts.
import { type DataRange, readUnsignedInteger } from '../bytes';
import { computeMkvCueTimeMs } from './blocks';
import { findEbmlChildren, iterateEbmlElements, readEbmlElementIdValue, readEbmlFields } from './ebml';
import {
  mkvIdCueClusterPosition,
  mkvIdCuePoint,
  mkvIdCueRelativePosition,
  mkvIdCueTime,
  mkvIdCueTrack,
  mkvIdCueTrackPositions,
  mkvIdSeek,
  mkvIdSeekId,
  mkvIdSeekPosition,
} from './ids';

export interface MkvSeekEntry {
  readonly targetId: number;
  readonly position: number;
}

export interface MkvCuePosition {
  /** Measured in ticks, the file's unit of time. */
  readonly cueTime: number;
  readonly trackNumber: number;
  readonly clusterPosition: number;
  /** The block's position inside the cluster. */
  readonly relativePosition: number | null;
}

export type MkvBlockPosition = MkvCuePosition & { readonly relativePosition: number };

export const subtitleIndexedMaxCueBlockFetches = 24;
export const subtitleIndexedMaxClusterFetches = 8;

export const parseMkvSeekEntries = (bytes: Uint8Array, seekHead: DataRange) =>
  findEbmlChildren(bytes, seekHead, mkvIdSeek).flatMap((seek): MkvSeekEntry[] => {
    const fields = readEbmlFields(bytes, seek);
    const target = fields.get(mkvIdSeekId);
    const targetId = target ? readEbmlElementIdValue(bytes, target) : null;
    const position = fields.integer(mkvIdSeekPosition);
    return targetId === null || position === null ? [] : [{ targetId, position }];
  });

export function parseMkvCueTrackPositions(bytes: Uint8Array, cues: DataRange) {
  const positions: MkvCuePosition[] = [];
  for (const point of findEbmlChildren(bytes, cues, mkvIdCuePoint)) {
    let cueTime = 0;
    for (const child of iterateEbmlElements(bytes, point)) {
      if (child.id === mkvIdCueTime)
        cueTime = readUnsignedInteger(bytes, child.dataStart, child.dataEnd) ?? 0;
      if (child.id !== mkvIdCueTrackPositions) continue;
      const { integer } = readEbmlFields(bytes, child);
      const trackNumber = integer(mkvIdCueTrack);
      const clusterPosition = integer(mkvIdCueClusterPosition);
      if (trackNumber === null || clusterPosition === null) continue;
      positions.push({
        cueTime,
        trackNumber,
        clusterPosition,
        relativePosition: integer(mkvIdCueRelativePosition),
      });
    }
  }
  return positions;
}

export const normalizePreferredTimeMs = (value: number | undefined) =>
  value !== undefined && Number.isFinite(value) && value >= 0 ? value : null;

/** Sorts by distance from the preferred time. Without a preferred time, the earliest come first. */
export function sortMkvCuePositionsByPreference(
  positions: readonly MkvCuePosition[],
  timestampScaleNs: number,
  preferredTimeMs: number | null,
) {
  const distanceOf = ({ cueTime }: MkvCuePosition) =>
    Math.abs(computeMkvCueTimeMs(cueTime, timestampScaleNs) - (preferredTimeMs ?? 0));
  return positions.toSorted(
    (a, b) =>
      distanceOf(a) - distanceOf(b) ||
      a.cueTime - b.cueTime ||
      a.trackNumber - b.trackNumber ||
      a.clusterPosition - b.clusterPosition ||
      (a.relativePosition ?? 0) - (b.relativePosition ?? 0),
  );
}

/**
 * `positions` must be sorted by preference. Returns the best position of each track first, and then the
 * others, up to `subtitleIndexedMaxCueBlockFetches` in all.
 */
export function selectMkvCueBlockPositions(
  positions: readonly MkvCuePosition[],
  trackNumbers: readonly number[],
) {
  const candidates = positions.filter(
    (position): position is MkvBlockPosition => position.relativePosition !== null,
  );
  const bestOfTracks = trackNumbers.flatMap(
    (number) => candidates.find(({ trackNumber }) => trackNumber === number) ?? [],
  );
  const selected = new Map<string, MkvBlockPosition>();
  for (const position of [...bestOfTracks, ...candidates]) {
    if (selected.size >= subtitleIndexedMaxCueBlockFetches) break;
    selected.set(Object.values(position).join('|'), position);
  }
  return [...selected.values()];
}

export const selectMkvCueClusterPositions = (positions: readonly MkvCuePosition[]) =>
  [...new Set(positions.map(({ clusterPosition }) => clusterPosition))].slice(
    0,
    subtitleIndexedMaxClusterFetches,
  );
