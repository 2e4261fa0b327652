import { type DataRange, readInt16, readUnsignedInteger } from '../bytes';
import type { SubtitleCue } from '../contracts';
import { buildSubtitleContents, defaultCueDurationMs } from '../results';
import { type EbmlElementRange, iterateEbmlElements, readEbmlFields, readEbmlVint } from './ebml';
import {
  mkvIdBlock,
  mkvIdBlockDuration,
  mkvIdBlockGroup,
  mkvIdClusterTimestamp,
  mkvIdSimpleBlock,
  mkvIdTimestampScale,
} from './ids';
import { parseMkvBlockFrames } from './lacing';
import { decodeMkvSubtitleText } from './payload';
import type { MkvSubtitleTrack } from './tracks';

/** The text tracks, each with the cues found so far. The key is the track's number. */
export type MkvCuesByTrack = ReadonlyMap<
  number,
  { readonly track: MkvSubtitleTrack; readonly cues: SubtitleCue[] }
>;

/** Where new cues are added. `timestampScaleNs` is the length of a tick, the file's unit of time. */
export interface MkvCueTarget {
  readonly cuesByTrack: MkvCuesByTrack;
  readonly timestampScaleNs: number;
}

const nanosecondsPerMs = 1_000_000;
export const defaultTimestampScaleNs = nanosecondsPerMs;

/**
 * Returns the length of a tick, the file's unit of time, in nanoseconds. Null if the file doesn't tell it.
 */
export const parseMkvTimestampScale = (bytes: Uint8Array, info: DataRange) =>
  readEbmlFields(bytes, info).integer(mkvIdTimestampScale) || null;

export const computeMkvCueTimeMs = (ticks: number, timestampScaleNs: number) =>
  (ticks * timestampScaleNs) / nanosecondsPerMs;

export const createMkvCuesByTrack = (
  tracks: readonly MkvSubtitleTrack[],
  earlier?: MkvCuesByTrack,
): MkvCuesByTrack =>
  new Map(
    tracks
      .filter((track) => track.hasPlainText)
      .map((track) => [track.index, { track, cues: earlier?.get(track.index)?.cues ?? [] }]),
  );

export const countMkvCues = (cuesByTrack: MkvCuesByTrack) =>
  [...cuesByTrack.values()].reduce((count, { cues }) => count + cues.length, 0);

export const doAllSubtitleTracksHaveCues = (cuesByTrack: MkvCuesByTrack) =>
  [...cuesByTrack.values()].every(({ cues }) => cues.length > 0);

export const buildMkvSubtitleResults = (cuesByTrack: MkvCuesByTrack, complete: boolean) =>
  [...cuesByTrack.values()].flatMap(({ track, cues }) => buildSubtitleContents(track, cues, complete));

export const isMkvBlock = ({ id }: EbmlElementRange) => id === mkvIdSimpleBlock || id === mkvIdBlockGroup;

function parseMkvBlockHeader(bytes: Uint8Array, { dataStart, dataEnd }: DataRange) {
  const trackNumber = readEbmlVint(bytes, dataStart);
  if (!trackNumber) return null;
  const at = dataStart + trackNumber.length;
  if (at + 3 > dataEnd) return null;
  return {
    trackNumber: trackNumber.value,
    relativeTimecode: readInt16(bytes, at),
    lacing: ((bytes[at + 2] ?? 0) & 0b110) >> 1,
    payload: { dataStart: at + 3, dataEnd },
  };
}

/** Finds the block in a SimpleBlock or a BlockGroup. Only a BlockGroup can say how long its block lasts. */
function openBlock(bytes: Uint8Array, element: EbmlElementRange) {
  if (element.id === mkvIdSimpleBlock) return { block: element, durationTicks: null };
  const fields = readEbmlFields(bytes, element);
  return { block: fields.get(mkvIdBlock), durationTicks: fields.integer(mkvIdBlockDuration) };
}

/**
 * Adds the cues of a SimpleBlock or a BlockGroup. If the block holds several cues, each gets an equal part of
 * the block's time.
 */
export function appendMkvBlockFrameCues(
  bytes: Uint8Array,
  element: EbmlElementRange,
  { cuesByTrack, timestampScaleNs }: MkvCueTarget,
  resolveStartTicks: (relativeTimecode: number) => number,
) {
  const { block, durationTicks } = openBlock(bytes, element);
  const header = block && parseMkvBlockHeader(bytes, block);
  const found = header && cuesByTrack.get(header.trackNumber);
  if (!header || !found) return;

  const blockStartMs = computeMkvCueTimeMs(resolveStartTicks(header.relativeTimecode), timestampScaleNs);
  const blockMs =
    durationTicks === null ? defaultCueDurationMs : computeMkvCueTimeMs(durationTicks, timestampScaleNs);
  const frames = parseMkvBlockFrames(bytes, header.payload, header.lacing);
  const frameMs = blockMs / frames.length;
  for (const [index, { dataStart, dataEnd }] of frames.entries()) {
    const text = decodeMkvSubtitleText(bytes.subarray(dataStart, dataEnd), found.track.codec);
    const startMs = blockStartMs + frameMs * index;
    if (text) found.cues.push({ startMs, endMs: startMs + frameMs, text });
  }
}

export function parseMkvCluster(bytes: Uint8Array, cluster: DataRange, target: MkvCueTarget) {
  let clusterTimestamp = 0;
  const resolveStartTicks = (relativeTimecode: number) => clusterTimestamp + relativeTimecode;
  for (const child of iterateEbmlElements(bytes, cluster)) {
    if (isMkvBlock(child)) appendMkvBlockFrameCues(bytes, child, target, resolveStartTicks);
    else if (child.id === mkvIdClusterTimestamp) {
      clusterTimestamp = readUnsignedInteger(bytes, child.dataStart, child.dataEnd) ?? 0;
    }
  }
}
