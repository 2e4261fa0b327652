// Builds small Matroska and MP4 files for tests, with contents that ffmpeg and mkvmerge never write.
import { concatBytes } from '../bytes';
import {
  mkvIdClusterTimestamp,
  mkvIdCodecId,
  mkvIdEbmlHeader,
  mkvIdSegment,
  mkvIdSimpleBlock,
  mkvIdTrackEntry,
  mkvIdTrackNumber,
  mkvIdTrackType,
} from '../mkv/ids';

type Content = string | readonly number[] | Uint8Array;

export const join = (...contents: Content[]) =>
  concatBytes(contents.map((part) => (typeof part === 'string' ? Buffer.from(part) : Uint8Array.from(part))));

export const uint32 = (...values: number[]) =>
  values.flatMap((value) => [24, 16, 8, 0].map((shift) => (value >>> shift) & 0xff));

const idBytes = (id: number) => Buffer.from(id.toString(16), 'hex');

export function element(id: number, ...contents: Content[]) {
  const data = join(...contents);
  return join(idBytes(id), uint32(0x1000_0000 | data.length), data);
}

export const elementOfUnknownSize = (id: number, ...contents: Content[]) =>
  join(idBytes(id), [0xff], ...contents);

export const subtitleEntry = (number: number, codec = 'S_TEXT/UTF8') =>
  element(
    mkvIdTrackEntry,
    element(mkvIdTrackNumber, [number]),
    element(mkvIdTrackType, [17]),
    element(mkvIdCodecId, codec),
  );

export const clusterTime = (ticks: number) => element(mkvIdClusterTimestamp, uint32(ticks));

/** A block of track 1 that begins at its cluster's time. */
export const simpleBlock = (text: string) => element(mkvIdSimpleBlock, [0x81, 0, 0, 0], text);

export const matroska = (...children: Content[]) =>
  join(element(mkvIdEbmlHeader), elementOfUnknownSize(mkvIdSegment, ...children));

export function box(type: string, ...contents: Content[]) {
  const data = join(...contents);
  return join(uint32(data.length + 8), type, data);
}

/** An MP4 file with one text track. A second has 500 ticks, and the samples begin at byte 16 of the file. */
export const mp4 = (codec: string, samples: Content, ...tables: Content[]) =>
  join(
    box('free'),
    box('mdat', samples),
    box(
      'moov',
      box(
        'trak',
        box('tkhd', [1, 0, 0, 0], uint32(0, 0, 0, 0, 7)),
        box(
          'mdia',
          box('mdhd', [1, 0, 0, 0], uint32(0, 0, 0, 0, 500, 0, 0), [0x15, 0xc7]),
          box('hdlr', uint32(0, 0), 'sbtl'),
          box('minf', box('stbl', box('stsd', uint32(0, 1), box(codec)), ...tables)),
        ),
      ),
    ),
  );
