import type { DataRange } from '../bytes';
import { logExtractor } from '../log';
import { readEbmlSignedVint, readEbmlVint } from './ebml';

const maxMkvLacedFrames = 128;

/**
 * Returns where each frame of a Matroska block lies, or an empty array if the frames' sizes can't be right.
 * `range` begins after the byte that tells the number of frames.
 */
type LaceParser = (bytes: Uint8Array, range: DataRange, frameCount: number) => DataRange[];

/**
 * Turns the sizes of a block's frames into ranges. The last frame has no size of its own and takes the rest.
 */
function buildMkvLacedFramesFromSizes(dataEnd: number, framesStart: number, knownSizes: readonly number[]) {
  const frames: DataRange[] = [];
  let dataStart = framesStart;
  for (const size of knownSizes) {
    frames.push({ dataStart, dataEnd: dataStart + size });
    dataStart += size;
  }
  return dataStart > dataEnd ? [] : [...frames, { dataStart, dataEnd }];
}

/**
 * The size of each frame is stored as the sum of several bytes. A byte below 255 is the last one of the sum.
 */
const parseMkvXiphLacedFrames: LaceParser = (bytes, { dataStart, dataEnd }, frameCount) => {
  const sizes: number[] = [];
  let at = dataStart;
  let size = 0;
  while (sizes.length < frameCount - 1) {
    if (at >= dataEnd) return [];
    const byte = bytes[at++] ?? 0;
    size += byte;
    if (byte === 255) continue;
    sizes.push(size);
    size = 0;
  }
  return buildMkvLacedFramesFromSizes(dataEnd, at, sizes);
};

const parseMkvFixedLacedFrames: LaceParser = (_bytes, { dataStart, dataEnd }, frameCount) => {
  const size = Math.floor((dataEnd - dataStart) / frameCount);
  return buildMkvLacedFramesFromSizes(dataEnd, dataStart, Array(frameCount - 1).fill(size));
};

/** The block holds the first frame's size, and then the difference between each size and the one before. */
const parseMkvEbmlLacedFrames: LaceParser = (bytes, { dataStart, dataEnd }, frameCount) => {
  const sizes: number[] = [];
  let at = dataStart;
  while (sizes.length < frameCount - 1) {
    const field = sizes.length === 0 ? readEbmlVint(bytes, at) : readEbmlSignedVint(bytes, at);
    if (!field) return [];
    const size = (sizes.at(-1) ?? 0) + field.value;
    if (size < 0) return [];
    sizes.push(size);
    at += field.length;
  }
  return buildMkvLacedFramesFromSizes(dataEnd, at, sizes);
};

/** The parser for each value of the two lacing bits in a block's flags. */
const laceParsers = [null, parseMkvXiphLacedFrames, parseMkvFixedLacedFrames, parseMkvEbmlLacedFrames];

function parseMkvLacingFrameCount(bytes: Uint8Array, start: number) {
  const count = (bytes[start] ?? 0) + 1;
  return count <= maxMkvLacedFrames ? count : null;
}

/** Returns the frames of a block. The range begins after the block's header. */
export function parseMkvBlockFrames(
  bytes: Uint8Array,
  { dataStart, dataEnd }: DataRange,
  lacing: number,
): DataRange[] {
  if (dataStart >= dataEnd) return [];
  const parseLace = laceParsers[lacing];
  if (!parseLace) return [{ dataStart, dataEnd }];
  const frameCount = parseMkvLacingFrameCount(bytes, dataStart);
  const frames = frameCount ? parseLace(bytes, { dataStart: dataStart + 1, dataEnd }, frameCount) : [];
  if (frames.length === 0)
    logExtractor('mkv-lacing-invalid', { lacing, dataStart, dataEnd, byteLength: dataEnd - dataStart });
  return frames;
}
