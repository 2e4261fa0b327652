import type { ContainerSubtitleContent, ContainerSubtitles, SubtitleCue } from '../contracts';
import { fetchRange, tailRange } from '../fetchRange';
import { logExtractor } from '../log';
import { formatRange, type RangeFetchResult } from '../rangeRequest';
import { attachExtractionStats, buildSubtitleContents } from '../results';
import { containsMp4BoxType, findMp4BoxStart } from './boxes';
import { canDecodeMp4Codec, decodeMp4SubtitleSample } from './payload';
import {
  batchMp4SampleRanges,
  countSampleBytes,
  countSamples,
  iterateMp4Samples,
  type Mp4SampleBatch,
  type Mp4SampleTables,
  readMp4SampleTables,
} from './samples';
import { type Mp4SubtitleTrack, parseMp4SubtitleTracks } from './tracks';

interface Mp4File {
  readonly url: string;
  readonly head: RangeFetchResult;
  readonly signal?: AbortSignal;
}

interface Mp4SubtitleTrackMeta extends Mp4SubtitleTrack {
  readonly tables: Mp4SampleTables;
}

/**
 * Returns the part of the file that contains the "moov" box: the first or the last part. The last part can
 * begin in the middle of a box, so its boxes must be read from the offset `start` on.
 */
async function findMovieBox({ url, head, signal }: Mp4File) {
  if (containsMp4BoxType(head.bytes, 'moov')) return { bytes: head.bytes, start: 0 };
  const tail = await fetchRange(url, tailRange, signal);
  const start = tail && findMp4BoxStart(tail.bytes, 'moov');
  return tail && start !== null ? { bytes: tail.bytes, start } : null;
}

/** Reads where the track's samples lie. Null for a track without samples, as in a fragmented file. */
function parseMp4SubtitleTrackMeta(bytes: Uint8Array, track: Mp4SubtitleTrack): Mp4SubtitleTrackMeta | null {
  const tables = track.sampleTable && readMp4SampleTables(bytes, track.sampleTable);
  return tables?.sampleSizes.length ? { ...track, tables } : null;
}

/**
 * Returns bytes that contain the batch, and the position in the file at which these bytes begin. Null when
 * the read fails.
 */
async function readBatch({ url, head, signal }: Mp4File, { start, end }: Mp4SampleBatch) {
  // A server that ignores ranges has already sent the whole file, which is in `head`.
  if (end <= head.bytes.length || head.rangeIgnored) return { bytes: head.bytes, start: 0 };
  const reply = await fetchRange(url, formatRange(start, end - start), signal);
  return reply && { bytes: reply.bytes, start: reply.contentStart ?? start };
}

async function fetchAndDecodeMp4SubtitleSamples(file: Mp4File, track: Mp4SubtitleTrackMeta) {
  const { head, signal } = file;
  const { index: trackId, tables, timescale, codec } = track;
  if (tables.chunkOffsets.length === 0 || tables.samplesPerChunk.length === 0) {
    logExtractor('mp4-no-sample-offsets', { trackId });
    return [];
  }
  logExtractor('mp4-sample-fetch-start', {
    trackId,
    sampleCount: countSamples(tables),
    totalSampleBytes: countSampleBytes(tables),
  });

  const fileSize = head.rangeIgnored ? head.bytes.length : (head.contentLength ?? Number.POSITIVE_INFINITY);
  // Two iterators go through the same samples: one plans the next batch, and the other reads the batch when
  // it has arrived.
  const listSamples = () => iterateMp4Samples(tables, timescale, fileSize);
  const samples = listSamples();
  const cues: SubtitleCue[] = [];
  let readCount = 0;
  let wantedCount = 0;
  for (const batch of batchMp4SampleRanges(listSamples())) {
    wantedCount += batch.sampleCount;
    if (signal?.aborted) break;
    const piece = await readBatch(file, batch);
    for (let left = batch.sampleCount; left > 0; left--) {
      const sample = samples.next().value;
      if (!sample || !piece) continue;
      const at = sample.offset - piece.start;
      if (at < 0 || at + sample.size > piece.bytes.length) continue;
      readCount += 1;
      const text = decodeMp4SubtitleSample(piece.bytes.subarray(at, at + sample.size), codec);
      if (text) cues.push({ startMs: sample.startMs, endMs: sample.endMs, text });
    }
  }
  return buildSubtitleContents(track, cues, readCount === wantedCount);
}

/** Returns all cues of the text tracks, or only those that were read before `signal` was aborted. */
export async function extractMp4Subtitles(file: Mp4File): Promise<ContainerSubtitles> {
  const movie = await findMovieBox(file);
  if (!movie) {
    logExtractor('mp4-no-moov', { url: file.url });
    return [];
  }
  const tracks = parseMp4SubtitleTracks(movie.bytes, movie.start).flatMap(
    (track) => parseMp4SubtitleTrackMeta(movie.bytes, track) ?? [],
  );
  if (tracks.length === 0) {
    logExtractor('mp4-no-subtitle-tracks');
    return [];
  }
  logExtractor('mp4-tracks-found', {
    trackCount: tracks.length,
    tracks: tracks.map(({ index, codec, language, tables, timescale }) => ({
      id: index,
      codec,
      lang: language,
      samples: countSamples(tables),
      timescale,
    })),
  });

  const results: ContainerSubtitleContent[] = [];
  for (const track of tracks) {
    if (file.signal?.aborted) break;
    if (canDecodeMp4Codec(track.codec))
      results.push(...(await fetchAndDecodeMp4SubtitleSamples(file, track)));
  }
  logExtractor('mp4-result', {
    trackCount: results.length,
    perTrack: results.map(({ trackIndex, language, codec }) => ({ trackId: trackIndex, language, codec })),
  });
  const complete = !file.signal?.aborted && results.every((content) => content.complete);
  return attachExtractionStats(results, { bytesScanned: file.head.bytes.length, complete });
}
