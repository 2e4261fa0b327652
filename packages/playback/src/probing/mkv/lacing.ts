import type { DataRange } from '../bytes';
import { logExtractor } from '../log';
import { readEbmlSignedVint, readEbmlVint } from './ebml';

const maxMkvLacedFrames = 128;

/** The sizes of all frames but the last, which takes the rest, and where the first begins. */
interface Lace {
  readonly sizes: readonly number[];
  readonly framesStart: number;
}

type LaceReader = (bytes: Uint8Array, range: DataRange, sizeCount: number) => Lace | null;

const readXiphLace: LaceReader = (bytes, { dataStart, dataEnd }, sizeCount) => {
  const sizes: number[] = [];
  let at = dataStart;
  let size = 0;
  while (sizes.length < sizeCount) {
    if (at >= dataEnd) return null;
    const byte = bytes[at++] ?? 0;
    size += byte;
    if (byte === 255) continue;
    sizes.push(size);
    size = 0;
  }
  return { sizes, framesStart: at };
};

const readFixedLace: LaceReader = (_bytes, { dataStart, dataEnd }, sizeCount) => ({
  sizes: Array(sizeCount).fill(Math.floor((dataEnd - dataStart) / (sizeCount + 1))),
  framesStart: dataStart,
});

/** The first size, and then how each differs from the one before. */
const readEbmlLace: LaceReader = (bytes, { dataStart }, sizeCount) => {
  const sizes: number[] = [];
  let at = dataStart;
  while (sizes.length < sizeCount) {
    const field = sizes.length === 0 ? readEbmlVint(bytes, at) : readEbmlSignedVint(bytes, at);
    if (!field) return null;
    const size = (sizes.at(-1) ?? 0) + field.value;
    if (size < 0) return null;
    sizes.push(size);
    at += field.length;
  }
  return { sizes, framesStart: at };
};

/** By the two lacing bits of a block's flags. */
const laceReaders = [null, readXiphLace, readFixedLace, readEbmlLace];

function buildMkvLacedFramesFromSizes({ sizes, framesStart }: Lace, dataEnd: number) {
  const frames: DataRange[] = [];
  let dataStart = framesStart;
  for (const size of sizes) {
    frames.push({ dataStart, dataEnd: dataStart + size });
    dataStart += size;
  }
  return dataStart > dataEnd ? null : [...frames, { dataStart, dataEnd }];
}

/** The frames in what follows a block's header; none when their sizes don't fit. */
export function parseMkvBlockFrames(
  bytes: Uint8Array,
  { dataStart, dataEnd }: DataRange,
  lacing: number,
): DataRange[] {
  if (dataStart >= dataEnd) return [];
  const readLace = laceReaders[lacing];
  if (!readLace) return [{ dataStart, dataEnd }];
  const sizeCount = bytes[dataStart] ?? 0;
  const lace =
    sizeCount < maxMkvLacedFrames && readLace(bytes, { dataStart: dataStart + 1, dataEnd }, sizeCount);
  const frames = lace && buildMkvLacedFramesFromSizes(lace, dataEnd);
  if (!frames)
    logExtractor('mkv-lacing-invalid', { lacing, dataStart, dataEnd, byteLength: dataEnd - dataStart });
  return frames || [];
}
