// In an MP4 file, each text of a subtitle track is a sample. Tables tell where the samples lie, and one short
// entry can stand for millions of them. So this code never lists all samples, but works out one at a time.
import { type DataRange, readUint32, readUint64 } from '../bytes';
import { findMp4ChildBox } from './boxes';

/** The same value for `count` samples in a row. */
interface Run {
  readonly count: number;
  readonly value: number;
}

export interface Mp4SampleTables {
  readonly sampleSizes: readonly Run[];
  /** Measured in ticks, the file's unit of time. */
  readonly sampleDurations: readonly Run[];
  readonly chunkOffsets: readonly number[];
  readonly samplesPerChunk: ReadonlyArray<{ readonly firstChunk: number; readonly count: number }>;
}

interface Mp4Sample {
  readonly offset: number;
  readonly size: number;
  readonly startMs: number;
  readonly endMs: number;
}

/**
 * Samples that lie close together and are read with one request, from byte `start` up to (not including)
 * `end`.
 */
export interface Mp4SampleBatch {
  readonly start: number;
  end: number;
  sampleCount: number;
}

const maxSampleCount = 10_000_000;
/**
 * A pause between two cues is a sample too. It has only two bytes, for the length of its text, which is 0.
 */
const emptySampleBytes = 2;
/**
 * If the gap between two samples is smaller than this, both are read with one request, because that is
 * faster.
 */
const maxBatchGapBytes = 64 * 1024;

/**
 * Returns the offsets of a table's entries: as many as the table declares, but no more than the box can hold.
 */
function locateEntries(bytes: Uint8Array, box: DataRange | undefined, entryBytes: number, countOffset = 4) {
  if (!box) return [];
  const first = box.dataStart + countOffset + 4;
  const length = Math.min(readUint32(bytes, first - 4), Math.floor((box.dataEnd - first) / entryBytes));
  return Array.from({ length }, (_, index) => first + index * entryBytes);
}

function readMp4SampleSizes(bytes: Uint8Array, stbl: DataRange): Run[] {
  const stsz = findMp4ChildBox(bytes, stbl, 'stsz');
  if (!stsz || stsz.dataEnd - stsz.dataStart < 12) return [];
  const value = readUint32(bytes, stsz.dataStart + 4);
  const count = readUint32(bytes, stsz.dataStart + 8);
  if (count === 0 || count > maxSampleCount) return [];
  if (value > 0) return [{ count, value }];
  return locateEntries(bytes, stsz, 4, 8).map((at) => ({ count: 1, value: readUint32(bytes, at) }));
}

const readMp4SampleDurations = (bytes: Uint8Array, stbl: DataRange) =>
  locateEntries(bytes, findMp4ChildBox(bytes, stbl, 'stts'), 8).map(
    (at): Run => ({ count: readUint32(bytes, at), value: readUint32(bytes, at + 4) }),
  );

function readMp4ChunkOffsets(bytes: Uint8Array, stbl: DataRange) {
  const stco = findMp4ChildBox(bytes, stbl, 'stco');
  if (stco && stco.dataEnd - stco.dataStart >= 8)
    return locateEntries(bytes, stco, 4).map((at) => readUint32(bytes, at));
  const co64 = findMp4ChildBox(bytes, stbl, 'co64');
  return locateEntries(bytes, co64, 8).flatMap((at) => readUint64(bytes, at) ?? []);
}

const readMp4SamplesPerChunk = (bytes: Uint8Array, stbl: DataRange) =>
  locateEntries(bytes, findMp4ChildBox(bytes, stbl, 'stsc'), 12).map((at) => ({
    firstChunk: readUint32(bytes, at),
    count: readUint32(bytes, at + 4),
  }));

export const readMp4SampleTables = (bytes: Uint8Array, stbl: DataRange): Mp4SampleTables => ({
  sampleSizes: readMp4SampleSizes(bytes, stbl),
  sampleDurations: readMp4SampleDurations(bytes, stbl),
  chunkOffsets: readMp4ChunkOffsets(bytes, stbl),
  samplesPerChunk: readMp4SamplesPerChunk(bytes, stbl),
});

export const countSamples = ({ sampleSizes }: Mp4SampleTables) =>
  sampleSizes.reduce((sum, { count }) => sum + count, 0);

export const countSampleBytes = ({ sampleSizes }: Mp4SampleTables) =>
  sampleSizes.reduce((sum, { count, value }) => sum + count * value, 0);

function* expandRuns(runs: readonly Run[]): Generator<number, undefined> {
  for (const { count, value } of runs) for (let index = 0; index < count; index++) yield value;
}

function* iterateChunks({ chunkOffsets, samplesPerChunk }: Mp4SampleTables) {
  let sampleCount = 1;
  const entries = samplesPerChunk.values();
  let next = entries.next().value;
  for (const [index, offset] of chunkOffsets.entries()) {
    // An entry is valid for all chunks from `firstChunk` on, until the next entry. The first chunk has number
    // 1.
    while (next && next.firstChunk <= index + 1) {
      sampleCount = next.count;
      next = entries.next().value;
    }
    yield { offset, sampleCount };
  }
}

/**
 * Yields the samples of a subtitle track in order, without the empty ones. Ends when the tables declare more
 * bytes than the file has.
 */
export function* iterateMp4Samples(
  tables: Mp4SampleTables,
  timescale: number,
  fileSize: number,
): Generator<Mp4Sample, undefined> {
  const sizes = expandRuns(tables.sampleSizes);
  const durations = expandRuns(tables.sampleDurations);
  let duration = timescale;
  let clock = 0;
  let claimedBytes = 0;
  for (const chunk of iterateChunks(tables)) {
    let { offset } = chunk;
    for (let index = 0; index < chunk.sampleCount; index++) {
      const size = sizes.next().value;
      if (size === undefined || claimedBytes > fileSize) return;
      duration = durations.next().value ?? duration;
      if (size > emptySampleBytes) {
        yield {
          offset,
          size,
          startMs: (clock * 1000) / timescale,
          endMs: ((clock + duration) * 1000) / timescale,
        };
      }
      clock += duration;
      offset += size;
      claimedBytes += size;
    }
  }
}

export function* batchMp4SampleRanges(samples: Iterable<Pick<Mp4Sample, 'offset' | 'size'>>) {
  let batch: Mp4SampleBatch | undefined;
  for (const { offset, size } of samples) {
    if (batch && offset - batch.end >= maxBatchGapBytes) {
      yield batch;
      batch = undefined;
    }
    batch ??= { start: offset, end: offset, sampleCount: 0 };
    batch.end = Math.max(batch.end, offset + size);
    batch.sampleCount += 1;
  }
  if (batch) yield batch;
}
