import { type DataRange, readAscii, readBigEndian, readUint32 } from '../bytes';
import type { DetectedSubtitleTrack } from '../contracts';
import { findMp4ChildBox, findMp4ChildBoxes } from './boxes';

export interface Mp4SubtitleTrack extends DetectedSubtitleTrack {
  /** The file measures the track's times in ticks. This is the number of ticks in a second. */
  readonly timescale: number;
  readonly sampleTable: DataRange | undefined;
}

const defaultTimescale = 1000;

const isMp4SubtitleHandler = (type: string | null) => ['sbtl', 'subt', 'text', 'clcp'].includes(type ?? '');

/**
 * Reads a number from a box, or returns 0 if the box is too short. The number's offset depends on the version
 * of the box.
 */
function readField(
  bytes: Uint8Array,
  box: DataRange | undefined,
  offsets: readonly [inVersion0: number, inVersion1: number],
  length: number,
) {
  if (!box) return 0;
  const start = box.dataStart + offsets[bytes[box.dataStart] === 1 ? 1 : 0];
  return start + length <= box.dataEnd ? readBigEndian(bytes, start, start + length) : 0;
}

const readType = (bytes: Uint8Array, box: DataRange | undefined, offset: number) =>
  box && box.dataStart + offset + 4 <= box.dataEnd ? readAscii(bytes, box.dataStart + offset, 4) : null;

/** Reads a language code of three letters with five bits each, where 1 means "a". Null when a letter is 0. */
function decodePackedIso639Language(value: number) {
  const letters = [10, 5, 0].map((shift) => (value >> shift) & 0b11111);
  return letters.includes(0) ? null : String.fromCharCode(...letters.map((letter) => letter + 96));
}

const readMp4TrackId = (bytes: Uint8Array, trak: DataRange) =>
  readField(bytes, findMp4ChildBox(bytes, trak, 'tkhd'), [12, 20], 4);

const readMp4Timescale = (bytes: Uint8Array, trak: DataRange) =>
  readField(bytes, findMp4ChildBox(bytes, trak, 'mdia', 'mdhd'), [12, 20], 4);

const readMp4Language = (bytes: Uint8Array, trak: DataRange) =>
  decodePackedIso639Language(readField(bytes, findMp4ChildBox(bytes, trak, 'mdia', 'mdhd'), [20, 32], 2));

const readMp4HandlerType = (bytes: Uint8Array, trak: DataRange) =>
  readType(bytes, findMp4ChildBox(bytes, trak, 'mdia', 'hdlr'), 8);

const readMp4SampleEntryType = (bytes: Uint8Array, stbl: DataRange) =>
  readType(bytes, findMp4ChildBox(bytes, stbl, 'stsd'), 12);

function parseMp4Track(bytes: Uint8Array, trak: DataRange, fallbackIndex: number): Mp4SubtitleTrack {
  const sampleTable = findMp4ChildBox(bytes, trak, 'mdia', 'minf', 'stbl');
  return {
    index: readMp4TrackId(bytes, trak) || fallbackIndex,
    language: readMp4Language(bytes, trak),
    label: null,
    codec: sampleTable ? readMp4SampleEntryType(bytes, sampleTable) : null,
    timescale: readMp4Timescale(bytes, trak) || defaultTimescale,
    sampleTable,
  };
}

/**
 * Returns the ids in the track's "chap" box. They name text tracks that hold chapter titles, not subtitles.
 */
function readChapterTrackIds(bytes: Uint8Array, trak: DataRange) {
  const { dataStart, dataEnd } = findMp4ChildBox(bytes, trak, 'tref', 'chap') ?? { dataStart: 0, dataEnd: 0 };
  return Array.from({ length: (dataEnd - dataStart) >> 2 }, (_, index) =>
    readUint32(bytes, dataStart + index * 4),
  );
}

/** Returns the subtitle tracks. `start` is the offset in `bytes` at which a box begins. */
export function parseMp4SubtitleTracks(bytes: Uint8Array, start: number): Mp4SubtitleTrack[] {
  const traks = findMp4ChildBoxes(bytes, { dataStart: start, dataEnd: bytes.length }, 'moov').flatMap(
    (moov) => findMp4ChildBoxes(bytes, moov, 'trak'),
  );
  const chapterIds = new Set(traks.flatMap((trak) => readChapterTrackIds(bytes, trak)).filter(Boolean));
  return traks
    .filter((trak) => isMp4SubtitleHandler(readMp4HandlerType(bytes, trak)))
    .filter((trak) => !chapterIds.has(readMp4TrackId(bytes, trak)))
    .map((trak, position) => parseMp4Track(bytes, trak, position + 1));
}
