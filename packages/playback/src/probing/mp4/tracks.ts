import { type DataRange, readAscii, readBigEndian, readUint32 } from '../bytes';
import type { DetectedSubtitleTrack } from '../contracts';
import { findMp4ChildBox, findMp4ChildBoxes } from './boxes';

export interface Mp4SubtitleTrack extends DetectedSubtitleTrack {
  /** Ticks in a second. */
  readonly timescale: number;
  readonly sampleTable: DataRange | undefined;
}

const subtitleHandlers = ['sbtl', 'subt', 'text', 'clcp'];
const defaultTimescale = 1000;

/** A box of version 1 has longer times before a field, which therefore lies further on. */
const fields = {
  trackId: { path: ['tkhd'], offsets: [12, 20], length: 4 },
  timescale: { path: ['mdia', 'mdhd'], offsets: [12, 20], length: 4 },
  language: { path: ['mdia', 'mdhd'], offsets: [20, 32], length: 2 },
} as const;

/** 0 when the field is not there. */
function readField(bytes: Uint8Array, trak: DataRange, name: keyof typeof fields) {
  const { path, offsets, length } = fields[name];
  const box = findMp4ChildBox(bytes, trak, ...path);
  if (!box) return 0;
  const start = box.dataStart + offsets[bytes[box.dataStart] === 1 ? 1 : 0];
  return start + length <= box.dataEnd ? readBigEndian(bytes, start, start + length) : 0;
}

const readType = (bytes: Uint8Array, box: DataRange | undefined, offset: number) =>
  box && box.dataStart + offset + 4 <= box.dataEnd ? readAscii(bytes, box.dataStart + offset, 4) : null;

/** Three letters of five bits each, with 1 for "a". */
function decodePackedIso639Language(value: number) {
  const letters = [10, 5, 0].map((shift) => (value >> shift) & 0b11111);
  return letters.includes(0) ? null : String.fromCharCode(...letters.map((letter) => letter + 96));
}

/** The titles of a film's chapters are a text track too, which another track names as such. */
function readChapterTrackIds(bytes: Uint8Array, trak: DataRange) {
  const { dataStart, dataEnd } = findMp4ChildBox(bytes, trak, 'tref', 'chap') ?? { dataStart: 0, dataEnd: 0 };
  return Array.from({ length: (dataEnd - dataStart) >> 2 }, (_, index) =>
    readUint32(bytes, dataStart + index * 4),
  );
}

/** The subtitle tracks of the movie boxes among the boxes from `start` on. */
export function parseMp4SubtitleTracks(bytes: Uint8Array, start: number): Mp4SubtitleTrack[] {
  const traks = findMp4ChildBoxes(bytes, { dataStart: start, dataEnd: bytes.length }, 'moov').flatMap(
    (moov) => findMp4ChildBoxes(bytes, moov, 'trak'),
  );
  const chapterIds = new Set(traks.flatMap((trak) => readChapterTrackIds(bytes, trak)).filter(Boolean));
  const holdsSubtitles = (trak: DataRange) =>
    subtitleHandlers.includes(readType(bytes, findMp4ChildBox(bytes, trak, 'mdia', 'hdlr'), 8) ?? '') &&
    !chapterIds.has(readField(bytes, trak, 'trackId'));

  return traks.filter(holdsSubtitles).map((trak, position) => {
    const sampleTable = findMp4ChildBox(bytes, trak, 'mdia', 'minf', 'stbl');
    return {
      index: readField(bytes, trak, 'trackId') || position + 1,
      language: decodePackedIso639Language(readField(bytes, trak, 'language')),
      label: null,
      codec: readType(bytes, sampleTable && findMp4ChildBox(bytes, sampleTable, 'stsd'), 12),
      timescale: readField(bytes, trak, 'timescale') || defaultTimescale,
      sampleTable,
    };
  });
}
